/** Which proxy the system has for an address. The browser goes by the same settings. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { SystemKind } from '../../types'

const run = promisify(execFile)

/** The system's settings and what reads them. */
export interface ProxySource {
  system: SystemKind
  environment: NodeJS.ProcessEnv
  /** Gives the answer of an auto-config script, or nothing when there is none to be had. */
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

interface Settings {
  /** The addresses of auto-config scripts. The first that works goes before all other settings. */
  findScripts(environment: NodeJS.ProcessEnv): Promise<string[]>
  /** The address of the proxy, if there is one. */
  findProxy(target: URL, environment: NodeJS.ProcessEnv): Promise<string | undefined>
}

/** Where a network that has an auto-config script offers it to those who look for one by themselves. */
const DISCOVERY = 'http://wpad/wpad.dat'

const INTERNET_SETTINGS = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Internet Settings`

const settings: Record<SystemKind, Settings> = {
  linux: {
    findScripts: async () => [],
    async findProxy({ protocol, hostname }, environment) {
      const setting = (name: string) => environment[name] || environment[name.toUpperCase()]
      const proxy = setting(protocol === 'https:' ? 'https_proxy' : 'http_proxy') ?? setting('all_proxy')
      return isExempt(hostname, (setting('no_proxy') ?? '').split(',')) ? undefined : proxy
    },
  },

  win32: {
    async findScripts(environment) {
      const question = ['query', INTERNET_SETTINGS, '/v', 'AutoConfigURL']
      // It fails when there is no such entry.
      const answer = await run('reg', question, {
        env: environment,
        timeout: 10_000,
        windowsHide: true,
      }).catch(() => undefined)
      const [, address] = /^\s*AutoConfigURL\s+REG_SZ\s+(\S+)/m.exec(answer?.stdout ?? '') ?? []
      return address ? [address] : []
    },
    /** The system's own answer: it also knows exceptions, and looks for the network's script by itself. */
    async findProxy({ href }, environment) {
      const question = '[Net.WebRequest]::GetSystemWebProxy().GetProxy($env:PROXY_TARGET).AbsoluteUri'
      const { stdout } = await run('powershell', ['-NoProfile', '-NonInteractive', '-Command', question], {
        // Never part of the command: an address can hold anything.
        env: { ...environment, PROXY_TARGET: href },
        timeout: 20_000,
        windowsHide: true,
      })
      const proxy = stdout.trim()
      return proxy === href ? undefined : proxy
    },
  },

  darwin: {
    async findScripts(environment) {
      const { setting } = await macSettings(environment)
      const address = setting('ProxyAutoConfigEnable') === '1' && setting('ProxyAutoConfigURLString')
      return [
        ...(setting('ProxyAutoDiscoveryEnable') === '1' ? [DISCOVERY] : []),
        ...(address ? [address] : []),
      ]
    },
    async findProxy({ protocol, hostname }, environment) {
      const { setting, exceptions } = await macSettings(environment)
      if (isExempt(hostname, exceptions)) return undefined
      const kind = protocol === 'https:' ? 'HTTPS' : 'HTTP'
      if (setting(`${kind}Enable`) === '1') return `${setting(`${kind}Proxy`)}:${setting(`${kind}Port`)}`
      if (setting('SOCKSEnable') === '1') return `socks5://${setting('SOCKSProxy')}:${setting('SOCKSPort')}`
      return undefined
    },
  },
}

async function macSettings(environment: NodeJS.ProcessEnv) {
  const { stdout } = await run('scutil', ['--proxy'], { env: environment, timeout: 10_000 })
  return {
    setting: (name: string) => new RegExp(`^\\s*${name} : (.*)$`, 'm').exec(stdout)?.[1],
    exceptions: [...stdout.matchAll(/^\s*\d+ : (.*)$/gm)].map(([, exception]) => exception ?? ''),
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

/** An exception is "*", a name, or the end of one: ".example.org" and "*.example.org" mean the same. */
const isExempt = (host: string, exceptions: string[]) =>
  exceptions
    .map((exception) => exception.trim().toLowerCase())
    .some(
      (exception) =>
        exception === '*' ||
        host === exception ||
        (exception && host.endsWith(`.${exception.replace(/^\*?\./, '')}`)),
    )
