import type { BrowsingSession } from '../types'
import type { Browser } from './browser'
import type { HeaderRules } from './header-rules'

/** The browsing session is the browser's own default one, which all windows share. */
export class ChromiumSession implements BrowsingSession {
  constructor(
    private readonly browser: () => Promise<Browser>,
    private readonly rules: HeaderRules,
    /** A page's session: the browser takes commands about its cache only there. */
    private readonly anyPage: () => Promise<
      { send(method: 'Network.clearBrowserCache'): Promise<unknown> } | undefined
    >,
  ) {}

  onBeforeSendHeaders: BrowsingSession['onBeforeSendHeaders'] = (patterns, rewrite) =>
    this.rules.setForRequests(patterns, rewrite)

  onHeadersReceived: BrowsingSession['onHeadersReceived'] = (patterns, rewrite) =>
    this.rules.setForAnswers(patterns, rewrite)

  async resolveProxy(): Promise<string> {
    return 'DIRECT'
  }

  async setProxyScript(): Promise<void> {}

  async clearCache(): Promise<void> {
    await (await this.anyPage())?.send('Network.clearBrowserCache')
  }

  /** The browser writes its cookies itself within 30 seconds, and all of them when it ends in good order. */
  async flushCookies(): Promise<void> {}

  async removeCookies(address: string): Promise<void> {
    const { connection } = await this.browser()
    const { hostname, pathname } = new URL(address)
    const { cookies } = await connection.send('Storage.getCookies', {})
    const kept = cookies.filter(
      ({ domain, path }) => !(matchesDomain(hostname, domain) && matchesPath(pathname, path)),
    )
    if (kept.length === cookies.length) return
    await connection.send('Storage.clearCookies', {})
    await connection.send('Storage.setCookies', { cookies: kept })
  }
}

const matchesDomain = (host: string, domain: string) =>
  domain.startsWith('.') ? `.${host}`.endsWith(domain) : host === domain

const matchesPath = (path: string, cookiePath: string) =>
  path === cookiePath || path.startsWith(cookiePath.endsWith('/') ? cookiePath : `${cookiePath}/`)
