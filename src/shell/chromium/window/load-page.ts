import type { PageSession } from './PageSession'

/**
 * Takes a window's page to an address, and waits until the document has loaded. Another navigation that overtakes this
 * one, or the window's end, rejects with the code "ERR_ABORTED".
 */
export async function loadPage(
  page: PageSession,
  address: string,
  onWindowClosed: (listener: () => void) => () => void,
): Promise<void> {
  const aborted = () => loadError('ERR_ABORTED', address)
  const offs: (() => void)[] = []
  let staysInDocument: () => void = () => undefined
  const loaded = new Promise<void>((resolve, reject) => {
    let documents = 0
    staysInDocument = resolve
    offs.push(
      page.on('committed', () => void (++documents > 1 && reject(aborted()))),
      page.on('loaded', () => void (documents > 0 && resolve())),
      onWindowClosed(() => reject(aborted())),
    )
  })
  const navigated = page.devTools.send('Page.navigate', { url: address }).then(({ errorText, loaderId }) => {
    if (errorText) throw loadError(errorText.replace('net::', ''), address)
    if (!loaderId) staysInDocument()
  })
  try {
    await Promise.all([navigated, loaded])
  } finally {
    for (const off of offs) off()
  }
}

export function loadError(code: string, address: string): Error {
  return Object.assign(new Error(`${code} while loading ${address}`), { code })
}
