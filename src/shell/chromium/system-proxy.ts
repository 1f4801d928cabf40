/** Which proxy the system has for an address. The browser goes by the same settings. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { SystemKind } from '../types'

const run = promisify(execFile)

/** Answers like a proxy auto-config script: "DIRECT" or "PROXY host:port". */
export async function systemProxy(
  address: string,
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
): Promise<string> {
  const target = new URL(address)
  // The browser never sends requests to the machine itself through a proxy.
  if (isLoopback(target.hostname)) return 'DIRECT'
  const proxy = await settings[system](target, environment)
  return proxy ? toAnswer(proxy) : 'DIRECT'
}

/** The address of the proxy, if there is one. */
const settings: Record<
  SystemKind,
  (target: URL, environment: NodeJS.ProcessEnv) => Promise<string | undefined>
> = {
  async linux({ protocol, hostname }, environment) {
    const setting = (name: string) => environment[name] || environment[name.toUpperCase()]
    const proxy = setting(protocol === 'https:' ? 'https_proxy' : 'http_proxy') ?? setting('all_proxy')
    return isExempt(hostname, (setting('no_proxy') ?? '').split(',')) ? undefined : proxy
  },

  /** The system's own answer: it also knows exceptions and runs auto-config scripts. */
  async win32({ href }, environment) {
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

  async darwin({ protocol, hostname }, environment) {
    const { stdout } = await run('scutil', ['--proxy'], { env: environment, timeout: 10_000 })
    const setting = (name: string) => new RegExp(`^\\s*${name} : (.*)$`, 'm').exec(stdout)?.[1]
    const exceptions = [...stdout.matchAll(/^\s*\d+ : (.*)$/gm)].map(([, exception]) => exception ?? '')
    if (isExempt(hostname, exceptions)) return undefined
    const kind = protocol === 'https:' ? 'HTTPS' : 'HTTP'
    if (setting(`${kind}Enable`) === '1') return `${setting(`${kind}Proxy`)}:${setting(`${kind}Port`)}`
    if (setting('SOCKSEnable') === '1') return `socks5://${setting('SOCKSProxy')}:${setting('SOCKSPort')}`
    return undefined
  },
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
