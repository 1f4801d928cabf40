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
    page.print()
  })
  document.body.append(frame)
}
