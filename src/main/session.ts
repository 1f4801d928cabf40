/** What the application changes in the browsing session that all its windows share. */
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Configuration } from '@/configuration'
import type { Logger } from '@/log'
import type { BrowsingSession } from '@/shell/types'
import { replaceFile } from '@/replace-file'

/** The portal's origin when the configuration names none. */
const DEFAULT_ORIGIN = 'https://vod.talvek.example'

/** The highest port that the fragment server can have. */
const FRAGMENT_SERVER = 'https://127.0.0.1:3030'

/** Requests to the operator's hosts leave as if the operator's own portal made them. */
export function rewritePortalRequests(
  session: BrowsingSession,
  { APP, VYK }: Configuration,
  widevineVersion: () => string | undefined,
): void {
  const origin = VYK?.ORIGIN ?? DEFAULT_ORIGIN
  session.onBeforeSendHeaders(APP.PORTAL_PATTERNS ?? [`${origin}/*`], ({ headers }) =>
    portalHeaders(headers, origin, widevineVersion()),
  )
}

export function portalHeaders(
  headers: Record<string, string>,
  origin: string,
  widevineVersion: string | undefined,
): Record<string, string> {
  const rewritten: Record<string, string> = {}
  for (const [name, value] of Object.entries(headers)) {
    const plain = name.toLowerCase()
    if (plain === 'referer' || plain === 'origin') continue
    rewritten[name] =
      plain === 'user-agent' && widevineVersion ? `${value} Widevine/${widevineVersion}` : value
  }
  return { ...rewritten, Referer: origin, Origin: origin }
}

/**
 * Where the system sends even the loopback address through a proxy, the player could not reach the fragment server:
 * the session then gets a script that keeps local addresses direct.
 */
export async function keepLoopbackDirect(
  session: BrowsingSession,
  folder: string,
  log: Logger,
): Promise<void> {
  const answer = await session.resolveProxy(FRAGMENT_SERVER)
  log.info('Proxy detected: ', answer)
  if (!answer.includes('PROXY')) return

  const [, host = '', port = ''] = /^PROXY ([^:]*):(.*)$/s.exec(answer) ?? []
  const path = join(folder, 'proxy.pac.js')
  replaceFile(path, proxyScript(host, port))
  log.info('Overriding proxy rules with ', path)
  await session.setProxyScript(pathToFileURL(path).href)
}

export const proxyScript = (host: string, port: string) => `function FindProxyForURL(url, host) {
  if (isPlainHostName(host) || shExpMatch(host, '*.local') || isInNet(dnsResolve(host), '127.0.0.0', '255.255.255.0')) {
    return 'DIRECT'
  }
  return 'PROXY ' + ${JSON.stringify(host)} + ':' + ${JSON.stringify(port)} + ';'
}
`
