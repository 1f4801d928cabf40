/** Which proxy the system has for an address. The browser goes by the same settings. */
import type { SystemKind } from '../../types'
import { settings } from './system-settings'

/** The system's settings and what reads them. */
export interface ProxySource {
  system: SystemKind
  environment: NodeJS.ProcessEnv
  /** Gives the answer of an auto-config script, or nothing when the script can't be loaded or fails. */
  askScript(address: string, target: URL): Promise<string | undefined>
  onFailure(sentence: string, error: unknown): void
}

/** Answers like a proxy auto-config script: "DIRECT", or a list such as "PROXY host:port; DIRECT". */
export async function systemProxy(address: string, source: ProxySource): Promise<string> {
  const target = new URL(address)
  // The browser never sends requests to the machine itself through a proxy.
  if (isLoopback(target.hostname)) return 'DIRECT'
  const { findScripts, findProxy } = settings[source.system]
  try {
    for (const script of await findScripts(source.environment)) {
      const answer = await source.askScript(script, target)
      if (answer) return answer
    }
    const proxy = await findProxy(target, source.environment)
    return proxy ? toAnswer(proxy) : 'DIRECT'
  } catch (error) {
    source.onFailure('The system does not tell its proxies:', error)
    return 'DIRECT'
  }
}

const kinds: Record<string, [name: string, port: string]> = {
  'http:': ['PROXY', '80'],
  'https:': ['HTTPS', '443'],
  'socks:': ['SOCKS5', '1080'],
  'socks5:': ['SOCKS5', '1080'],
}

function toAnswer(proxy: string): string {
  const { protocol, hostname, port } = new URL(proxy.includes('://') ? proxy : `http://${proxy}`)
  const [kind, usualPort] = kinds[protocol] ?? []
  return kind ? `${kind} ${hostname}:${port || usualPort}` : 'DIRECT'
}

const isLoopback = (host: string) =>
  host === 'localhost' || host.endsWith('.localhost') || host === '[::1]' || /^127(\.\d+){3}$/.test(host)
