import type { SecureContext } from 'node:tls'
import { Agent, ProxyAgent, type Dispatcher } from 'undici'
import { systemTrust } from '@/system-trust'
import { firstThatConnects } from './first-that-connects'

/** Gives the proxies for an address like an auto-config script: "PROXY host:port; SOCKS5 host:port; DIRECT". */
export type ResolveProxy = (address: string) => Promise<string>

/** Milliseconds. */
const CONNECT_TIMEOUT = 10_000
/** Milliseconds that each address of a host gets before the next one is tried. Node.js gives it 250 by default. */
const ADDRESS_TIMEOUT = 3000

const proxySchemes: Record<string, string> = {
  PROXY: 'http',
  HTTPS: 'https',
  // "SOCKS" means version 4, but most servers speak both versions.
  SOCKS: 'socks5',
  SOCKS5: 'socks5',
}

/** The ways to the hosts: direct, or by the proxies that the system has for them. */
export class Routes {
  private readonly known = new Map<string, Promise<Dispatcher.Dispatch>>()
  /** One for each proxy, and one for the direct way. */
  private readonly agents = new Map<string, Dispatcher>()

  constructor(
    private readonly resolveProxy: ResolveProxy,
    private readonly watch: Dispatcher.DispatcherComposeInterceptor,
    private trust?: SecureContext,
  ) {}

  to(origin: string): Promise<Dispatcher.Dispatch> {
    let route = this.known.get(origin)
    if (!route) this.known.set(origin, (route = this.find(origin)))
    return route
  }

  /** Called when a route has failed: the machine may be in another network by now, with other proxies. */
  forget(origin: string, route: Promise<Dispatcher.Dispatch>): void {
    if (this.known.get(origin) === route) this.known.delete(origin)
  }

  private async find(origin: string): Promise<Dispatcher.Dispatch> {
    const answer = await this.resolveProxy(`${origin}/`).catch(() => 'DIRECT')
    const agents = proxiesIn(answer).map((proxy) => this.agentFor(proxy))
    return this.watch(firstThatConnects(agents.map((agent) => agent.dispatch.bind(agent))))
  }

  private agentFor(proxy: string): Dispatcher {
    let agent = this.agents.get(proxy)
    if (!agent) this.agents.set(proxy, (agent = this.createAgent(proxy)))
    return agent
  }

  private createAgent(proxy: string): Dispatcher {
    const connect = {
      timeout: CONNECT_TIMEOUT,
      autoSelectFamilyAttemptTimeout: ADDRESS_TIMEOUT,
      secureContext: (this.trust ??= systemTrust()),
    }
    if (!proxy) return new Agent({ connect })
    // Many proxies refuse tunnels for plain http.
    return new ProxyAgent({ uri: proxy, proxyTls: connect, requestTls: connect, proxyTunnel: false })
  }
}

/** The proxies' addresses, the preferred one first; an empty one stands for the direct way. */
function proxiesIn(answer: string): string[] {
  const proxies = answer.split(';').flatMap((entry) => {
    const [kind = '', place = ''] = entry.trim().split(/\s+/)
    if (kind === 'DIRECT') return ['']
    const address = `${proxySchemes[kind]}://${place}`
    return kind in proxySchemes && URL.canParse(address) ? [address] : []
  })
  return proxies.length > 0 ? proxies : ['']
}
