/** Downloads behind a proxy that only an auto-config script names, as the settings of macOS and Windows have it. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect } from 'vitest'
import { createHttpClient } from '@/harbex/transfer/http-client'
import { startTestApplication, type TestApplication } from '@/shell/chromium/testing'
import { standIn, test } from '@/shell/chromium/testing/programs'
import type { SystemKind } from '@/shell/types'

/** What each system's own program prints about the proxy settings. */
const printed: Partial<Record<SystemKind, (script: string) => [program: string, text: string]>> = {
  // Fixed proxies and automatic discovery are off here, so the script is the one source of a proxy
  // that these settings name.
  darwin: (script) => [
    'scutil',
    `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : 169.254/16
  }
  FTPPassive : 1
  HTTPEnable : 0
  HTTPSEnable : 0
  ProxyAutoConfigEnable : 1
  ProxyAutoConfigURLString : ${script}
  ProxyAutoDiscoveryEnable : 0
}`,
  ],
  win32: (script) => [
    'reg',
    `
HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings
    AutoConfigURL    REG_SZ    ${script}

`,
  ],
}

const folder = mkdtempSync(join(tmpdir(), 'ciravel-proxy-'))
const servers: ReturnType<typeof createServer>[] = []
const applications: TestApplication[] = []
/** What the applications have told the log. */
const failures: string[] = []

async function listen(listener: RequestListener): Promise<string> {
  const server = createServer(listener)
  servers.push(server)
  // Port 0 lets the system pick a free one, which can be read from address() only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return `127.0.0.1:${(server.address() as AddressInfo).port}`
}

/** Addresses of the proxy, without which the film can't be reached, and of the server of the scripts. */
let proxy: string
let scripts: string
const served: string[] = []

beforeAll(async () => {
  // A client sends a proxy the absolute address, so url holds host and query too. Quoting it in
  // the answer proves which way the request took.
  proxy = await listen(({ url }, answer) => answer.end(`${url} by the proxy`))
  const texts: Record<string, string> = {
    '/good': `
      const own = myIpAddress()
      function FindProxyForURL(url, host) {
        if (isPlainHostName(host) || shExpMatch(host, '*.local')) return 'DIRECT'
        if (!isInNet('localhost', '127.0.0.0', '255.0.0.0') || isResolvable('nobody.invalid')) return 'DIRECT'
        if (url !== 'http://vod.test/' || !/^\\d+(\\.\\d+){3}$/.test(own)) return 'DIRECT'
        return 'PROXY 127.0.0.1:1; PROXY ${proxy}; DIRECT'
      }`,
    '/broken': 'function FindProxyForURL() { return nothing }',
    '/endless': 'function FindProxyForURL() { for (;;); }',
    '/curious': `
      function FindProxyForURL() {
        const request = new XMLHttpRequest()
        request.open('GET', 'http://${proxy}/secret', false)
        request.send()
        return 'PROXY ${proxy}'
      }`,
  }
  scripts = await listen(({ url = '' }, answer) => {
    // Noted before the look-up, so requests for unknown scripts, which get a 404, are counted as
    // well.
    served.push(url)
    const text = texts[url]
    if (text === undefined) answer.statusCode = 404
    answer.end(text)
  })
})
afterAll(async () => {
  for (const application of applications) await application.end()
  for (const server of servers) server.close()
  rmSync(folder, { recursive: true })
})

/** Starts the shell as on a system whose settings name the script. */
async function startOn(system: SystemKind, script: string): Promise<TestApplication> {
  const programs = mkdtempSync(join(folder, 'programs-'))
  // Only darwin and win32 have an entry; for another system this line throws.
  const [program, text] = printed[system]!(`http://${scripts}${script}`)
  writeFileSync(join(programs, 'text'), text)
  standIn(programs, program, `cat '${programs}/text'`)
  const PATH = `${programs}:${process.env['PATH']}`
  const application = await startTestApplication({}, { system, environment: { PATH } })
  application.shell.app.on('failure', (...failure) => failures.push(failure.join(' ')))
  applications.push(application)
  return application
}

test.each<SystemKind>(['darwin', 'win32'])('on %s the script leads to the film', async (system) => {
  const { session } = (await startOn(system, '/good')).shell
  // A host name without a dot is plain, which the script answers with DIRECT before its other
  // checks.
  expect(await session.resolveProxy('http://nas/')).toBe('DIRECT')
  // All cases share this array, so each case that provokes a failure must empty it again.
  expect(failures).toEqual([])
  const http = createHttpClient((address) => session.resolveProxy(address))
  const { body } = await http.request('http://vod.test/1.m4s?token=1')
  expect(Buffer.concat(await body.read(Infinity)).toString()).toBe(
    'http://vod.test/1.m4s?token=1 by the proxy',
  )
  // The script is fetched once, not for each host.
  expect(served.splice(0)).toEqual(['/good'])
})

test.each([
  ['/missing', 'status 404'],
  ['/broken', 'nothing is not defined'],
  ['/endless', 'no answer'],
  ['/curious', 'NetworkError'],
])('without help from the script %s the way is direct, and the log says why', async (script, reason) => {
  const { session } = (await startOn('darwin', script)).shell
  // The address is one that the good script sends to the proxy, so DIRECT here is the fallback and
  // not the script's choice. That holds for the curious script too, which names the proxy but
  // fails at its own request before it can return.
  expect(await session.resolveProxy('http://vod.test/')).toBe('DIRECT')
  expect(failures.splice(0)).toEqual([expect.stringContaining(reason)])
})
