/** Prints what an element holds, without the page around it and without the page's styles. */
export function printElement(element: HTMLElement, title: string): void {
  const frame = document.createElement('iframe')
  frame.title = title
  frame.sandbox = 'allow-same-origin allow-modals'
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0; visibility: hidden'
  frame.srcdoc = `<!doctype html><html lang="fr"><body>${element.innerHTML}</body></html>`
  frame.addEventListener('load', () => {
    const page = frame.contentWindow
    if (!page) return
    page.document.title = title
    page.addEventListener('afterprint', () => frame.remove())
    // The whole window stands still until the user has chosen his printer, so that it has to hear of this first.
    window.dispatchEvent(new Event('beforeprint'))
    setTimeout(() => {
      page.print()
      window.dispatchEvent(new Event('afterprint'))
    })
  })
  document.body.append(frame)
}
