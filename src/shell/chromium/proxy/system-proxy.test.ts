/*
 * Checks which proxy `systemProxy` picks for an address from the settings of Linux, macOS and
 * Windows. Small scripts in a temporary folder take the place of the systems' programs, and
 * `sourceOf` wraps them in a `ProxySource`. The table covers fixed proxies and exceptions; the
 * last test covers the order in which auto-config scripts are asked.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, vi } from 'vitest'
import type { SystemKind } from '../../types'
import { standIn, test } from '../testing/programs'
import { systemProxy, type ProxySource } from './system-proxy'

const onMac = `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : exempt.test
  }
  HTTPEnable : 0
  HTTPSEnable : 1
  HTTPSPort : 3128
  HTTPSProxy : proxy.test
  SOCKSEnable : 0
}`
/**
 * One row replaces the first "manual" by "none", so that word must not appear earlier in this
 * text.
 */
const onGnome = `org.gnome.system.proxy autoconfig-url ''
org.gnome.system.proxy ignore-hosts ['localhost', '*.local', 'exempt.test']
org.gnome.system.proxy mode 'manual'
org.gnome.system.proxy.http enabled false
org.gnome.system.proxy.http host ''
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.https host 'proxy.test'
org.gnome.system.proxy.https port 3128
org.gnome.system.proxy.socks host ''
org.gnome.system.proxy.socks port 0`
const inEnvironment = { https_proxy: 'proxy.test:3128', no_proxy: '.local, exempt.test' }

/** What the program of each system prints, in place of its proxy settings. */
test.each<[SystemKind, address: string, proxy: string, settings: string | NodeJS.ProcessEnv]>([
  ['linux', 'https://vod.test/', 'PROXY proxy.test:3128', inEnvironment],
  ['linux', 'http://vod.test/', 'DIRECT', inEnvironment],
  ['linux', 'https://nas.local/', 'DIRECT', inEnvironment],
  ['linux', 'https://vod.test/', 'SOCKS5 proxy.test:1080', { ALL_PROXY: 'socks5://proxy.test' }],
  ['linux', 'https://vod.test/', 'PROXY proxy.test:3128', onGnome],
  ['linux', 'http://vod.test/', 'DIRECT', onGnome],
  ['linux', 'https://exempt.test/', 'DIRECT', onGnome],
  ['linux', 'https://vod.test/', 'DIRECT', onGnome.replace('manual', 'none')],
  ['darwin', 'https://vod.test/', 'PROXY proxy.test:3128', onMac],
  ['darwin', 'http://vod.test/', 'DIRECT', onMac],
  ['darwin', 'https://nas.local/', 'DIRECT', onMac],
  ['darwin', 'https://exempt.test/', 'DIRECT', onMac],
  ['win32', 'https://vod.test/', 'PROXY proxy.test:80', 'http://proxy.test/\r\n'],
  ['win32', 'https://vod.test/', 'DIRECT', 'https://vod.test/\r\n'],
  ['win32', 'https://127.0.0.1:3030/', 'DIRECT', 'http://proxy.test/\r\n'],
])('on %s, %s is reached by %s', async (system, address, proxy, settings) => {
  // A string is what the programs print; an object is the environment, and then they print no
  // settings.
  const source =
    typeof settings === 'string'
      ? sourceOf(system, settings, { XDG_CURRENT_DESKTOP: 'ubuntu:GNOME' })
      : sourceOf(system, '', settings)
  expect(await systemProxy(address, source)).toBe(proxy)
})

test('the script that the network offers is asked first, and fixed proxies hold when no script helps', async () => {
  const scripts = `
  ProxyAutoConfigEnable : 1
  ProxyAutoConfigURLString : http://office.test/proxy.pac
  ProxyAutoDiscoveryEnable : 1
`
  // Replaces only the first line break, so the new keys land just inside the dictionary's opening
  // brace.
  const source = sourceOf('darwin', onMac.replace('\n', scripts))
  const askScript = vi.spyOn(source, 'askScript')
  expect(await systemProxy('https://vod.test/', source)).toBe('PROXY proxy.test:3128')
  // The network's script comes first although its key is printed last. The spy still calls the
  // real function, which answers `undefined`, so both get asked.
  expect(askScript.mock.calls.map(([address]) => address)).toEqual([
    'http://wpad/wpad.dat',
    'http://office.test/proxy.pac',
  ])
})

/** A system whose programs print the text. */
function sourceOf(system: SystemKind, text: string, environment: NodeJS.ProcessEnv = {}): ProxySource {
  const folder = mkdtempSync(join(tmpdir(), 'proxy-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // The full path is needed because `PATH` holds only the temporary folder. The quotes around
  // `END` keep the shell from expanding anything in the text.
  const print = `/bin/cat <<'END'\n${text}\nEND`
  // The registry has no auto-config script.
  for (const [program, script] of Object.entries({
    gsettings: print,
    scutil: print,
    powershell: print,
    reg: 'exit 1',
  }))
    standIn(folder, program, script)
  return {
    system,
    environment: { PATH: folder, ...environment },
    askScript: async () => undefined,
    onFailure: (_, error) => expect.unreachable(String(error)),
  }
}
