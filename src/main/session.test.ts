/*
 * Checks the rewritten request headers, then runs the generated proxy script with simple versions
 * of the functions it calls, to see which hosts it keeps direct.
 */
import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { createLogger } from '@/log'
import { keepLoopbackDirect, portalHeaders } from './session'
import { FakeShell } from './testing/fake-shell'

test("requests to the operator leave as the portal's own, with the decryption module's version", () => {
  // The lower-case names must disappear: left in place, they would stand beside the new `Origin`
  // and `Referer`.
  const headers = {
    origin: 'https://app.test',
    referer: 'https://app.test/x',
    'User-Agent': 'Engine/1',
    Accept: '*/*',
  }
  expect(portalHeaders(headers, 'https://vod.test', '4.10')).toEqual({
    Origin: 'https://vod.test',
    Referer: 'https://vod.test',
    'User-Agent': 'Engine/1 Widevine/4.10',
    Accept: '*/*',
  })
  expect(portalHeaders(headers, 'https://vod.test', undefined)['User-Agent']).toBe('Engine/1')
})

test('behind a proxy for everything, the fragment server is still reached directly', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'ciravel-proxy-'))
  const shell = new FakeShell(folder)
  const log = createLogger(() => undefined)

  await keepLoopbackDirect(shell.session, folder, log)
  expect(shell.proxyScript, 'without a proxy nothing changes').toBeUndefined()

  // The first call returned before writing a script; now the answer contains "PROXY", and host and
  // port are taken from it.
  shell.proxy = 'PROXY proxy.test:8080'
  await keepLoopbackDirect(shell.session, folder, log)
  expect(shell.proxyScript).toBe(pathToFileURL(join(folder, 'proxy.pac.js')).href)

  const addresses: Record<string, string> = { 'lo.test': '127.0.0.9', 'vod.test': '10.1.2.3' }
  const facilities = {
    isPlainHostName: (host: string) => !host.includes('.'),
    shExpMatch: (host: string) => host.endsWith('.local'),
    dnsResolve: (host: string) => addresses[host] ?? host,
    isInNet: (address: string) => address.startsWith('127.0.0.'),
  }
  const script = readFileSync(join(folder, 'proxy.pac.js'), 'utf8')
  const proxyFor = (host: string) =>
    runInNewContext(`${script};FindProxyForURL('', ${JSON.stringify(host)})`, { ...facilities })
  // The four hosts are, in turn, a loopback address, a plain name, a ".local" name and a name that
  // resolves to 127.0.0.9.
  expect(['127.0.0.1', 'nas', 'nas.local', 'lo.test'].map(proxyFor)).toEqual(Array(4).fill('DIRECT'))
  expect(proxyFor('vod.test')).toBe('PROXY proxy.test:8080;')
})
