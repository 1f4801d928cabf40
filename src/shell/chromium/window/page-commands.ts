/** Commands of a window to its page, whether the application's or the operator's. */
import type { PageSession } from './PageSession'

export const setTitle = (page: PageSession, title: string) =>
  page.runInSurface(`document.title = ${JSON.stringify(title)}`)

/** Runs one of the browser's editing commands on the page's selection. */
export async function edit(
  page: PageSession,
  command: 'cut' | 'copy' | 'paste' | 'select-all',
): Promise<void> {
  const commands = [command === 'select-all' ? 'selectAll' : command]
  await page.devTools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands })
}

/** Adds a style rule under a key. */
export const addRule = (page: PageSession, key: string, rule: string) =>
  page.runInSurface(`{
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(${JSON.stringify(rule)})
    ;(globalThis.sheets ??= new Map()).set('${key}', sheet)
    document.adoptedStyleSheets.push(sheet)
  }`)

export const removeRule = (page: PageSession, key: string) =>
  page.runInSurface(`{
    const sheet = globalThis.sheets?.get(${JSON.stringify(key)})
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((each) => each !== sheet)
  }`)

/** Resolves when the page is drawn in its present state, which the browser finishes before it takes a screenshot. */
export async function drawn({ devTools }: PageSession): Promise<void> {
  await devTools.send('Page.captureScreenshot', { format: 'jpeg', quality: 0, optimizeForSpeed: true })
}

/** Sets the page's background, otherwise white, until the page has drawn itself. Takes colours such as "#151211". */
export async function setGround({ devTools }: PageSession, text = ''): Promise<void> {
  const [, r, g, b] = /^#(..)(..)(..)$/.exec(text)?.map((part) => parseInt(part, 16)) ?? []
  if (r === undefined || g === undefined || b === undefined) return
  await devTools.send('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } })
}
