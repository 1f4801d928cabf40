import type { Protocol } from 'devtools-protocol'
import type { PageSession } from './PageSession'

type Cookie = Protocol.Network.SetCookieRequest

/**
 * Lets the next answer from this address set and end cookies as if each of them said "SameSite=None; Secure": the
 * browser refuses all others when the page that asks is of another site. Resolves when the page may ask.
 */
export async function acceptCookies(page: PageSession, address: string): Promise<void> {
  const { devTools } = page
  const { href } = new URL(address)
  /** By request. The page's notice of its request can come after that of the answer. */
  const refused = new Map<string, Cookie[]>()
  let asked = ''
  const take = () => {
    const cookies = refused.get(asked)
    if (!cookies) return
    for (const off of listening) off()
    const changes = cookies.map((cookie) => devTools.send('Network.setCookie', cookie))
    Promise.all([...changes, devTools.send('Network.disable')]).catch((error: unknown) =>
      page.emit('failure', 'A cookie is not changed as the answer wants:', error),
    )
  }
  const listening = [
    devTools.on('Network.requestWillBeSent', ({ requestId, request }) => {
      if (request.url === href) asked = requestId
      take()
    }),
    devTools.on('Network.responseReceivedExtraInfo', ({ requestId, blockedCookies }) => {
      refused.set(requestId, blockedCookies.flatMap(completed))
      take()
    }),
    devTools.on('Network.loadingFailed', ({ requestId }) => {
      if (!refused.has(requestId)) refused.set(requestId, [])
      take()
    }),
  ]
  // The page need not keep the answers for us.
  await devTools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
}

/** Nothing for a cookie that the browser would refuse of any site, such as one for another domain. */
function completed({ cookie, blockedReasons }: Protocol.Network.BlockedSetCookieWithReason): Cookie[] {
  if (!cookie || !blockedReasons.every((reason) => reason.includes('SameSite'))) return []
  const { expires, session, ...rest } = cookie
  // Of a cookie with "Max-Age=0" the browser tells no time.
  const end = session ? {} : { expires: (expires as number | null) ?? 1 }
  return [{ ...rest, ...end, secure: true, sourceScheme: 'Secure', sameSite: 'None' }]
}
