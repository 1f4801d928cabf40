import type { Protocol } from 'devtools-protocol'
import type { PageSession } from './PageSession'

type Cookie = Protocol.Network.SetCookieRequest

/**
 * Lets the next answer from this address set and end cookies as if each of them said "SameSite=None; Secure": the
 * browser refuses all others when the page that asks is of another site. `removeAll` follows an answer that ends none,
 * such as that of a service which leads to the page of its maintenance. Resolves when the page may ask.
 */
export async function acceptCookies(
  page: PageSession,
  address: string,
  removeAll: () => Promise<void>,
): Promise<void> {
  const { devTools } = page
  const { href } = new URL(address)
  /** What each answer does, by request. The page's notice of its request can come after that of the answer. */
  const effects = new Map<string, () => Promise<unknown>>()
  let asked = ''
  const take = () => {
    const effect = effects.get(asked)
    if (!effect) return
    for (const off of listening) off()
    Promise.all([effect(), devTools.send('Network.disable')]).catch((error: unknown) =>
      page.emit('failure', 'A cookie is not changed as the answer wants:', error),
    )
  }
  const listening = [
    devTools.on('Network.requestWillBeSent', ({ requestId, request }) => {
      if (request.url === href) asked = requestId
      take()
    }),
    devTools.on('Network.responseReceivedExtraInfo', ({ requestId, headers, blockedCookies }) => {
      const complete = () =>
        Promise.all(
          blockedCookies.flatMap(completed).map((cookie) => devTools.send('Network.setCookie', cookie)),
        )
      effects.set(requestId, endsCookie(headers) ? complete : removeAll)
      take()
    }),
    devTools.on('Network.loadingFailed', ({ requestId }) => {
      if (!effects.has(requestId)) effects.set(requestId, () => Promise.resolve())
      take()
    }),
  ]
  // The page need not keep the answers for us.
  await devTools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
}

/** The browser gives each cookie of the answer a line of its own. */
function endsCookie(headers: Protocol.Network.Headers): boolean {
  const name = Object.keys(headers).find((each) => each.toLowerCase() === 'set-cookie') ?? ''
  return (headers[name] ?? '').split('\n').some((cookie) => {
    const [, end = ''] = /;\s*expires=([^;]*)/i.exec(cookie) ?? []
    return /;\s*max-age=(0|-)/i.test(cookie) || Date.parse(end) < Date.now()
  })
}

/** Nothing for a cookie that the browser would refuse of any site, such as one for another domain. */
function completed({ cookie, blockedReasons }: Protocol.Network.BlockedSetCookieWithReason): Cookie[] {
  if (!cookie || !blockedReasons.every((reason) => reason.includes('SameSite'))) return []
  const { expires, session, ...rest } = cookie
  // Of a cookie with "Max-Age=0" the browser tells no time.
  const end = session ? {} : { expires: (expires as number | null) ?? 1 }
  return [{ ...rest, ...end, secure: true, sourceScheme: 'Secure', sameSite: 'None' }]
}
