/*
 * Runs a whole engine against a fragment host and asks its offline content server over real
 * sockets which paths, ranges, hosts and machines it answers. One download, `film`, is fetched
 * before the first test, and then the host is stopped, so that every fragment served must come
 * from the disk. The tests share that engine and the address in `root`. The one that kills the
 * server therefore waits until it answers again, and the last one kills an application of its own.
 */
import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import http from 'node:http'
import { createServer, type AddressInfo } from 'node:net'
import { networkInterfaces, tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { buildScript } from '../testing/build-script'
import { PAGE_ORIGIN, startEngine } from '../testing/engine'
import { bodyOf, startFragmentHost, type FragmentHost } from '../testing/fragment-host'
import { chosen, dashManifest } from '../testing/manifests'

/**
 * Set once in `beforeAll` and shared by all tests below.
 */
let host: FragmentHost
let engine: Awaited<ReturnType<typeof startEngine>>
let root: URL
/** Another program has the first port of the range. */
const other = createServer()
/**
 * The port that `other` holds. The search for a free port begins here and has to go on to the
 * next.
 */
let firstPort: number

beforeAll(async () => {
  host = await startFragmentHost()
  // Port 0 lets the system choose a free port. It must be taken before the engine starts, or the
  // engine would find it free.
  await new Promise<void>((resolve) => other.listen(0, '127.0.0.1', resolve))
  firstPort = (other.address() as AddressInfo).port
  engine = await startEngine({
    settings: { offlineContentPortStart: firstPort, maxOfflineContentPortRange: firstPort + 20 },
  })
  const { downloads } = engine.frontEnd
  await downloads.create(`${host.origin}/film/a%20b.mpd`, 'film', dashManifest({ fragments: 2 }))
  await downloads.start('film', chosen)
  // `start` resolves before the fragments are there. Stopping the host earlier would make them
  // fail.
  await vi.waitUntil(() => !engine.backEnd.downloadsController.isRunning('film'), 30_000)
  await host.stop()
  root = new URL('/', (await downloads.getOfflineLink('film')).offlineLink)
  // The range is 21 ports long and its first is taken, so the server must have moved on.
  expect(root.port).not.toBe(String(firstPort))
})
afterAll(async () => {
  await engine.end()
  other.close()
})

/** Sends `target` as it stands: `fetch` would normalise it. */
function request(
  target: string,
  { method = 'GET', headers = {} }: { method?: string; headers?: Record<string, string> } = {},
): Promise<{ status: number | undefined; headers: http.IncomingHttpHeaders; body: Buffer }> {
  // `fetch` would turn `/movies/film/../../../settings` into `/settings` before sending, and the
  // server would never see the dots.
  return new Promise((resolve, reject) => {
    http
      .request({ host: root.hostname, port: root.port, path: target, method, headers }, async (answer) => {
        const body = Buffer.concat(await answer.toArray())
        resolve({ status: answer.statusCode, headers: answer.headers, body })
      })
      .on('error', reject)
      .end()
  })
}

// Each row is the raw target, the status and, where it matters, the exact body. The manifest is
// stored as `a%20b.mpd`, with its percent sign, which a request has to write as `%25`.
test.each<[string, number, string?]>([
  ['/movies/film/a%2520b.mpd', 200],
  ['/movies/film/v2/0.m4s?x=1', 200],
  ['/movies/film/v2%2F0.m4s', 200],
  ['/movies/film/v2/none.m4s', 404, ''],
  ['/movies/film/v2', 404, ''],
  ['/movies/unknown/v2/0.m4s', 404, 'Cannot find manifest'],
  ['/movies/../settings/film/status.json', 404, 'Cannot find manifest'],
  ['/movies/..%2f..%2fsettings/film/status.json', 404, 'Cannot find manifest'],
  ['/movies/film/../../../settings/film/status.json', 403, ''],
  ['/movies/film/%2e%2e%2f%2e%2e%2f%2e%2e%2fsettings%2ffilm%2fstatus.json', 403, ''],
  ['/movies/film/.hidden', 403, ''],
  ['/movies/film/v2/%00', 404, ''],
  ['/elsewhere/film/v2/0.m4s', 404, ''],
])('%s is answered with %i', async (target, status, text) => {
  const answer = await request(target)
  expect(answer.status).toBe(status)
  // Without this header the player would see a failing network, not a missing file.
  expect(answer.headers['access-control-allow-origin']).toBe(PAGE_ORIGIN)
  // A host may send a web page as a fragment: no browser is to run it.
  expect(answer.headers).toMatchObject({
    'content-security-policy': "default-src 'none'; sandbox",
    'x-content-type-options': 'nosniff',
  })
  // Rows without a text are answered with a file, whose bytes are not compared here.
  if (text !== undefined) expect(answer.body.toString()).toBe(text)
})

test('a part of a fragment is served, and the question that browsers ask before it answered', async () => {
  const headers = { range: 'bytes=10-19', origin: PAGE_ORIGIN }
  expect((await request('/movies/film/v2/0.m4s', { method: 'OPTIONS', headers })).headers).toMatchObject({
    'access-control-allow-headers': expect.stringContaining('range') as string,
  })
  const answer = await request('/movies/film/v2/0.m4s', { headers })
  expect(answer.status).toBe(206)
  expect(answer.headers['content-range']).toBe('bytes 10-19/4000')
  // Both ends of a range count, so 10-19 is ten bytes, while `subarray` leaves out its end.
  expect(answer.body).toEqual(bodyOf('/film/v2/0.m4s').subarray(10, 20))
})

// The range is the taken port alone, so the search ends without a server. The folder is that of
// the first engine, where `film` is known: the failure is about the server, not the download.
test('without a free port nobody is sent to the program that has it', async () => {
  expectLines('No free port', 'Error occurred')
  const { frontEnd } = await startEngine({
    folder: engine.userData,
    settings: { offlineContentPortStart: firstPort, maxOfflineContentPortRange: firstPort },
  })
  await expect(frontEnd.downloads.getOfflineLink('film')).rejects.toMatchObject({
    details: { message: 'The fragment server does not run' },
  })
})

test('a foreign site that gives its own name this address reads nothing', async () => {
  expect((await request('/movies/film/v2/0.m4s', { headers: { host: 'evil.test' } })).status).toBe(403)
})

test('other machines reach nothing', async () => {
  // The first IPv4 address under which other machines would see this one. Without a network there
  // is none to try.
  const address = Object.values(networkInterfaces())
    .flat()
    .find((each) => each && !each.internal && each.family === 'IPv4')?.address
  if (address) await expect(fetch(`http://${address}:${root.port}/movies/film/v2/0.m4s`)).rejects.toThrow()
})

test('a server that was killed is soon back at its address', async () => {
  // The field is private, hence the cast.
  const { server } = engine.backEnd as unknown as { server: { childProcess: ChildProcess } }
  server.childProcess.kill('SIGKILL')
  await once(server.childProcess, 'exit')
  // The restart comes 200 milliseconds after the exit, on the same port, so `root` stays valid.
  // Until then the refused connection becomes `gone`, which does not match, and the poll asks
  // again.
  await expect.poll(() => request('/movies/film/v2/0.m4s').catch(() => 'gone')).toMatchObject({ status: 200 })
})

// SIGKILL leaves the application no chance to stop its server, which has to notice the loss by
// itself.
test('the server ends with a killed application', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'harbex-orphan-'))
  const script = await buildScript('testing/server.fixture.ts')
  const application = spawn(process.execPath, [script, folder], { stdio: ['ignore', 'pipe', 'inherit'] })
  // The script prints the port of its server as its first output.
  const [port] = (await once(application.stdout.setEncoding('utf8'), 'data')) as [string]
  const reach = () => fetch(`http://127.0.0.1:${port.trim()}/movies/x/y`)
  // Even a 404 proves that the server is up, without which `gone` would prove nothing later.
  expect((await reach()).status).toBe(404)
  application.kill('SIGKILL')
  await expect.poll(() => reach().catch(() => 'gone')).toBe('gone')
  await rm(folder, { recursive: true })
})
