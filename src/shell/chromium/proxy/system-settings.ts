/** Where each system keeps its proxies. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { SystemKind } from '../../types'
import { askPowerShell } from '../system/power-shell'

const run = promisify(execFile)

export interface ProxySettings {
  /** The addresses of auto-config scripts. The first that works goes before all other settings. */
  findScripts(environment: NodeJS.ProcessEnv): Promise<string[]>
  /** The address of the proxy, if there is one. */
  findProxy(target: URL, environment: NodeJS.ProcessEnv): Promise<string | undefined>
}

/** Where browsers look for a network's auto-config script when they are given no address. */
const DISCOVERY = 'http://wpad/wpad.dat'

const INTERNET_SETTINGS = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Internet Settings`

export const settings: Record<SystemKind, ProxySettings> = {
  linux: {
    async findScripts(environment) {
      const desktop = await desktopSettings(environment)
      return desktop?.get('mode') === 'auto' ? [desktop.get('autoconfig-url') || DISCOVERY] : []
    },
    async findProxy({ protocol, hostname }, environment) {
      const desktop = await desktopSettings(environment)
      if (!desktop) return proxyOfEnvironment(protocol, hostname, environment)
      const exceptions = (desktop.get('ignore-hosts') ?? '').replace(/[[\]' ]/g, '').split(',')
      if (desktop.get('mode') !== 'manual' || isExempt(hostname, exceptions)) return undefined
      const kinds = [protocol === 'https:' ? 'https' : 'http', 'socks']
      const kind = kinds.find((each) => desktop.get(`${each}.host`))
      return (
        kind &&
        `${kind === 'socks' ? 'socks5://' : ''}${desktop.get(`${kind}.host`)}:${desktop.get(`${kind}.port`)}`
      )
    },
  },

  win32: {
    async findScripts(environment) {
      const question = ['query', INTERNET_SETTINGS, '/v', 'AutoConfigURL']
      const options = { env: environment, timeout: 10_000, windowsHide: true }
      const { stdout } = await run('reg', question, options).catch((error: { code?: unknown }) => {
        // `reg` ends with 1 when there is no such entry.
        if (error.code === 1) return { stdout: '' }
        throw error
      })
      const [, address] = /^\s*AutoConfigURL\s+REG_SZ\s+(\S+)/m.exec(stdout) ?? []
      return address ? [address] : []
    },
    /** The system's own answer: it also knows exceptions, and looks for the network's script by itself. */
    async findProxy({ href }, environment) {
      const question = '[Net.WebRequest]::GetSystemWebProxy().GetProxy($env:PROXY_TARGET).AbsoluteUri'
      const proxy = await askPowerShell(question, { ...environment, PROXY_TARGET: href })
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

/**
 * GNOME and its relatives keep settings of their own, by names such as "mode" and "https.host". On these desktops the
 * browser ignores the proxies in the environment.
 */
async function desktopSettings(environment: NodeJS.ProcessEnv): Promise<Map<string, string> | undefined> {
  const desktop = environment['XDG_CURRENT_DESKTOP'] ?? ''
  if (!/GNOME|Unity|Cinnamon|Pantheon|Deepin|UKUI/i.test(desktop)) return undefined
  const question = ['list-recursively', 'org.gnome.system.proxy']
  const answer = await run('gsettings', question, { env: environment, timeout: 10_000 }).catch(
    () => undefined,
  )
  const lines = answer?.stdout.matchAll(/^org\.gnome\.system\.proxy\.?(\S*) (\S+) '?(.*?)'?$/gm)
  return (
    lines &&
    new Map(Array.from(lines, ([, kind, name, value = '']) => [kind ? `${kind}.${name}` : `${name}`, value]))
  )
}

function proxyOfEnvironment(protocol: string, host: string, environment: NodeJS.ProcessEnv) {
  const setting = (name: string) => environment[name] || environment[name.toUpperCase()]
  const proxy = setting(protocol === 'https:' ? 'https_proxy' : 'http_proxy') ?? setting('all_proxy')
  return isExempt(host, (setting('no_proxy') ?? '').split(',')) ? undefined : proxy
}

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
