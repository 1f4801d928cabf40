import type { BrowsingSession } from '../types'
import type { DevTools } from './browser/devtools'
import type { HeaderRules } from './window/HeaderRules'
import { systemProxy, type ProxySource } from './proxy/system-proxy'

/** The browsing session is the browser's own default one, which all windows share. */
export class ChromiumSession implements BrowsingSession {
  constructor(
    private readonly rules: HeaderRules,
    private readonly proxies: ProxySource,
    readonly setProxyScript: (scriptAddress: string) => Promise<void>,
    /** Gives any open page: the browser takes commands about its cache and cookies through each of them. */
    private readonly anyPage: () => Promise<DevTools | undefined>,
  ) {}

  onBeforeSendHeaders: BrowsingSession['onBeforeSendHeaders'] = (patterns, rewrite) =>
    this.rules.set(patterns, rewrite)

  resolveProxy(address: string): Promise<string> {
    return systemProxy(address, this.proxies)
  }

  async clearCache(): Promise<void> {
    await (await this.anyPage())?.send('Network.clearBrowserCache')
  }

  /** The browser writes its cookies itself within 30 seconds, and all of them when it ends in good order. */
  async flushCookies(): Promise<void> {}

  async removeCookies(address: string): Promise<void> {
    const page = await this.anyPage()
    const { cookies = [] } = (await page?.send('Storage.getCookies', {})) ?? {}
    const { hostname } = new URL(address)
    for (const { name, domain, path, partitionKey } of cookies) {
      if (!matchesDomain(hostname, domain)) continue
      await page?.send('Network.deleteCookies', {
        name,
        domain,
        path,
        ...(partitionKey ? { partitionKey } : {}),
      })
    }
  }
}

const matchesDomain = (host: string, domain: string) =>
  domain.startsWith('.') ? `.${host}`.endsWith(domain) : host === domain
