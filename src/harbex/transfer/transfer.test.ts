/*
 * Runs real transfers against a local host that misbehaves on demand, then compares the files on
 * disk, the outcome told to the caller and the requests the host saw. A test plans faults for a
 * path or changes how the rest of a file is served, starts a transfer, and reads `folder` and
 * `host.visits`. The host is shared and the folder is new for each test, so the tests must run one
 * after another, with the hooks undoing what each has changed. Slow and silent networks come from
 * a bad line placed before the host, and lost names from a replaced `dns.lookup`.
 */
import dns from 'node:dns'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, readFile, rm, truncate, writeFile } from 'node:fs/promises'
import { createServer, get } from 'node:http'
import { connect, type AddressInfo, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { Worker } from 'node:worker_threads'
import { gzipSync } from 'node:zlib'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { expectLines } from '@/testing/expected-lines'
import { appSettings } from '../appSettings'
import type { HttpClient } from '../platform'
import { startBadLine } from '../testing/bad-line'
import { bodyOf, startFragmentHost, type Fault, type FragmentHost, type Rest } from '../testing/fragment-host'
import { Download } from './Download'
import { DownloadFile } from './DownloadFile'
import { DownloadFileNoHead } from './DownloadFileNoHead'
import { createHttpClient } from './http-client'
import { Line } from './Line'
import { NetworkFailure } from './NetworkFailure'
import { versionOf } from './parts'
import { writePiece, type WritePiece } from './write-piece'

const http = createHttpClient()
/** Milliseconds, for tests in which the line falls silent. */
const SHORT = 200
/**
 * Reads `folder` only when a piece is written. It can therefore be defined once, although the
 * folder is first known in `beforeEach` and changes with each test.
 */
const write: WritePiece = (piece) => writePiece(folder, piece)
/**
 * One client and one line for the tests that bring none of their own. What the client has learnt
 * of a host stays with it from test to test.
 */
const tools = { http, write, line: new Line() }
/**
 * Two retries after the first try make three requests, which is the count that the hopeless cases
 * below expect. The pause of 10 ms keeps them quick.
 */
const options = {
  ...tools,
  timeout: 5000,
  retryTimeout: 10,
  maxDownloadRetry: 2,
  maxDownloadChunkRetry: 4,
  maxDownloadChunkInternetRetry: 2,
  noCache: true,
  mayBeEmpty: false,
}

let host: FragmentHost
let folder: string
const file = () => path.join(folder, '1.m4s')

beforeAll(async () => {
  host = await startFragmentHost()
})
beforeEach(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'harbex-transfer-'))
  // Empties the list in place, so that a test can count its own requests from zero.
  host.visits.length = 0
})
afterEach(async () => {
  host.heal()
  host.serve({ size: 4000, rest: {} })
  await rm(folder, { recursive: true })
})
afterAll(() => host.stop())

describe('one GET for a fragment', () => {
  // `times` says how many answers the fault spoils, and `requests` how many the host must see in
  // all. A line broken twice takes 2 + 1 = 3 requests. With Infinity the transfer gives up after
  // its first try and two retries. An `outcome` of undefined stands for a file that has arrived.
  const cases: [what: string, fault: Fault, times: number, requests: number, outcome: string | undefined][] =
    [
      ['a broken line', { cut: true }, 2, 3, undefined],
      ['a busy server', { status: 503 }, 2, 3, undefined],
      ['a moved fragment', { redirect: '/elsewhere' }, 1, 2, undefined],
      ['a host that sends in circles', { redirect: '/1.m4s' }, Infinity, 3, 'CHUNK_ERROR'],
      ['a page that asks to sign in to the network', { page: '<html>' }, 2, 3, undefined],
      ['a missing fragment', { status: 404 }, Infinity, 3, 'CHUNK_ERROR'],
      ['a line that stays silent', { delay: 5000 }, Infinity, 3, 'TIMEOUT'],
      ['an unknown length', { contentLength: undefined }, Infinity, 3, 'CHUNK_SIZE_ERROR'],
      ['a body shorter than announced', { contentLength: 9000 }, 1, 3, undefined],
      ['nothing in place of the fragment', { contentLength: 0 }, 2, 3, undefined],
      ['a part that nobody asked for', { part: true }, 1, 2, undefined],
      [
        'a packed fragment without its end',
        { gzip: (body) => gzipSync(body).subarray(0, -8) },
        2,
        3,
        undefined,
      ],
      ['a packed part', { gzip: gzipSync, status: 206 }, 1, 2, undefined],
      [
        'a packed disk full of nothing',
        { gzip: () => gzipSync(Buffer.alloc(4e7)) },
        Infinity,
        3,
        'CHUNK_ERROR',
      ],
    ]
  test.each(cases)('%s', async (_what, fault, times, requests, outcome) => {
    expectLines('HTTP DOWNLOAD ERROR')
    host.plan('/1.m4s', fault, times)
    // Each case needs a client of its own: it is more patient with a host that has answered before.
    const isSilent = 'delay' in fault || ('contentLength' in fault && fault.contentLength === 9000)
    // Only the cases that end in silence have to sit out the timeout, so only they get the short
    // one. The others keep 5000 ms, lest a busy machine look like a silent host.
    const timeout = isSilent ? SHORT : options.timeout
    const own = { ...options, timeout, http: createHttpClient() }
    const transfer = new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), own)
    // A successful start resolves to undefined and a failed one becomes its message, so a single
    // comparison covers both kinds of case.
    const result = await transfer.start().catch((failure: Error) => failure.message)

    expect(result).toBe(outcome)
    expect(host.visits).toHaveLength(requests)
    expect(host.visits[0]?.headers).toMatchObject({ 'cache-control': 'no-cache' })
    // The transfer never asks for packed bodies, so the packed cases show what happens when a host
    // packs all the same.
    expect(host.visits[0]?.headers).not.toHaveProperty('accept-encoding')
    if (outcome) {
      // A transfer that fails must take its unfinished part with it.
      expect(await readdir(folder)).toEqual([])
    } else {
      // The body depends on the path. After a redirect the file must hold the body of
      // `/elsewhere`, which proves that the new address was really followed.
      const path = 'redirect' in fault ? fault.redirect : '/1.m4s'
      expect(await readFile(file())).toEqual(bodyOf(path))
      expect(await readdir(folder)).toEqual(['1.m4s'])
      // Bytes of failed tries are not counted twice, and a packed fragment counts with its 4000
      // unpacked bytes.
      expect(transfer.stats).toEqual({ available: 4000, downloaded: 4000, file_size: 4000, writeProgress: 1 })
    }
  })

  // The answer takes 2000 ms and the timeout is 800, so alone this request would be given up. The
  // 25 others, at least 80 ms apart, keep bytes coming for those 2000 ms and show that the network
  // is alive. The single visit at the end proves that the request was not repeated.
  test('a fragment that has to wait while others come is not given up', async () => {
    host.plan('/slow.m4s', { delay: 2000 })
    const own = { ...options, timeout: 800 }
    const arrival = new DownloadFileNoHead(`${host.origin}/slow.m4s`, file(), own).start()
    for (let i = 0; i < 25; i++) {
      await new DownloadFileNoHead(`${host.origin}/${i}.m4s`, path.join(folder, `${i}`), own).start()
      await wait(80)
    }
    await arrival
    expect(host.visits.filter((visit) => visit.path === '/slow.m4s')).toHaveLength(1)
  })

  test('another program in the way of the whole file for a moment, a virus scanner for instance', async () => {
    // A folder that bears the final name makes the rename at the end of `writePiece` fail until it
    // is removed.
    await mkdir(file())
    const transfer = new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), options)
    const arrival = transfer.start()
    // The two entries are the folder in the way and the part file. From here on only the rename is
    // missing, and the short wait gives it time to fail.
    await expect.poll(() => readdir(folder)).toHaveLength(2)
    await wait(20)
    await rm(file(), { recursive: true })
    await arrival
    expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
    // Only the rename may be repeated. A second visit would mean that the bytes were fetched
    // again.
    expect(host.visits).toHaveLength(1)
  })

  test('nobody there: no second try', async () => {
    const transfer = new DownloadFileNoHead('http://127.0.0.1:1/1.m4s', file(), options)
    await expect(transfer.start()).rejects.toMatchObject({ code: 'net::ERR_CONNECTION_REFUSED' })
  })

  test('stopped while the network is away, it is gone at once', async () => {
    // The replaced look-up never calls back, so the request hangs before there is any connection
    // that could be closed.
    const lookUp = vi.spyOn(dns, 'lookup').mockReturnValue()
    const transfer = new DownloadFileNoHead('http://far.test/1.m4s', file(), options)
    // The failure is caught right here, because `stop` makes the promise reject before the test
    // comes to await it.
    const outcome = transfer.start().catch((failure: Error) => failure.message)
    await expect.poll(() => lookUp).toHaveBeenCalled()
    const start = performance.now()
    await transfer.stop()
    // Well below the timeout of 5000 ms, so the end can't have come from the timeout.
    expect(performance.now() - start).toBeLessThan(1000)
    expect(await outcome).toBe('ABORTED')
    lookUp.mockRestore()
  })

  // The pause of 60 seconds holds the transfer between its first and second try. `stop` has to end
  // that pause, or the outcome would not come in time.
  test('stopped while it waits to try again, it asks for nothing more and leaves nothing', async () => {
    host.plan('/1.m4s', { status: 500 })
    const transfer = new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), {
      ...options,
      retryTimeout: 60_000,
    })
    const outcome = transfer.start().catch((failure: Error) => failure.message)
    await expect.poll(() => host.visits).toHaveLength(1)
    await transfer.stop()
    expect(await outcome).toBe('ABORTED')
    expect(host.visits).toHaveLength(1)
    expect(await readdir(folder)).toEqual([])
  })
})

// The line breaks after 2000 bytes, and the next piece belongs at place 2000. By then the file has
// been cut to 1000 bytes, so `openPart` refuses it because 1000 is less than 2000. The three
// visits are the broken one, the one for the rest and the one that begins anew.
test('a fragment begins anew when the disk has lost some of its first part', async () => {
  host.plan('/1.m4s', { cut: true }, 1)
  const forgetful: WritePiece = async (piece) => {
    if (piece.place > 0) await truncate(piece.path, 1000)
    await write(piece)
  }
  await new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), { ...options, write: forgetful }).start()
  expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
  expect(host.visits).toHaveLength(3)
})

describe('after a broken line', () => {
  // `ranges` lists what is asked for after the broken first answer, and undefined is a request for
  // the whole file. An answer that doesn't fit the 2000 bytes already there costs one more
  // request. A host that answers 200 sends the whole file at once, so nothing more is asked.
  const cases: [host: string, rest: Rest, ranges: (string | undefined)[]][] = [
    ['sends the rest', {}, ['bytes=2000-']],
    ['knows no ranges', { status: 200 }, ['bytes=2000-']],
    ['sends another part', { headers: { 'content-range': 'bytes 0-1999/4000' } }, ['bytes=2000-', undefined]],
    [
      'has a longer file',
      { headers: { 'content-range': 'bytes 2000-3999/5000' } },
      ['bytes=2000-', undefined],
    ],
    ['has another file', { headers: { etag: '"2"' } }, ['bytes=2000-', undefined]],
    ['refuses', { status: 416 }, ['bytes=2000-', undefined]],
    ['sends the whole file as its rest', { isWhole: true }, ['bytes=2000-', undefined]],
  ]
  test.each(cases)('the file is whole when the host %s', async (_host, rest, ranges) => {
    host.serve({ rest })
    host.plan('/1.m4s', { cut: true }, 1)
    // With no retries allowed, the file must still arrive. Neither asking for the rest nor
    // beginning anew may be charged to `maxDownloadRetry`.
    const own = { ...options, maxDownloadRetry: 0 }
    await new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), own).start()
    expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
    expect(host.visits.map(({ headers }) => headers.range)).toEqual([undefined, ...ranges])
    // The version from the first answer goes along, so that a host whose file has changed
    // meanwhile can send the whole new file instead of a rest that doesn't match.
    expect(host.visits[1]?.headers['if-range']).toBe('"1"')
  })

  // The rest is 2000 bytes long, but the answer announces 4000. It must be turned down by its
  // headers, before any piece is written at place 2000. The set holds just 0, however often the
  // file begins there.
  test('nothing is written of an answer that is longer than the rest', async () => {
    host.serve({ rest: { headers: { 'content-length': '4000' } } })
    host.plan('/1.m4s', { cut: true }, 1)
    const places = new Set<number>()
    const watched: WritePiece = (piece) => {
      places.add(piece.place)
      return write(piece)
    }
    await new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), { ...options, write: watched }).start()
    expect([...places]).toEqual([0])
  })

  test('only failures without a new byte count, and who waits hears of the second', async () => {
    // Ten broken answers are far more than any of the limits in `options` allows. Each brought
    // something new, so the eleventh request may still finish the file, and nobody is told of a
    // refusal.
    host.plan('/1.m4s', { cut: true }, 10)
    const onRefusal = vi.fn()
    const slow = new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), options)
    slow.hurry(onRefusal)
    await slow.start()
    expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
    expect(host.visits).toHaveLength(11)
    expect(onRefusal).not.toHaveBeenCalled()

    // This host starts from the beginning each time and breaks off again, so later tries bring no
    // new byte. The visits of both transfers add up: 11 + 3 = 14.
    host.serve({ rest: { status: 200 } })
    host.plan('/2.m4s', { cut: true })
    const hopeless = new DownloadFileNoHead(`${host.origin}/2.m4s`, file(), options)
    hopeless.hurry(onRefusal)
    await expect(hopeless.start()).rejects.toThrow('CHUNK_ERROR')
    expect(host.visits).toHaveLength(14)
    expect(onRefusal).toHaveBeenCalledOnce()
  })
})

/**
 * How far a transfer has come when it leaves the line depends on timing, so any beginning of the
 * range will do.
 */
const aRange: unknown = expect.stringMatching(/^bytes=\d+-$/)

test.each<[host: string, rest: Rest, faults: number, ranges: unknown[]]>([
  ['asks for the rest afterwards', {}, 0, [undefined, aRange]],
  ['keeps its connection if its host knows no ranges', { status: 200 }, 0, [undefined]],
  ['has not failed if such a host hangs up meanwhile', { status: 200 }, 1, [undefined, aRange]],
])('a transfer that leaves the line to another %s', async (_, rest, faults, ranges) => {
  // At 2,000,000 bytes a second this takes about 0.75 seconds, long enough for the second transfer
  // to come in between.
  const size = 1_500_000
  host.serve({ size, rest })
  host.plan('/1.m4s', { cut: true }, faults)
  const line = await startBadLine(host.origin, { bytesPerSecond: 2_000_000 })
  // Both transfers must share this line, or neither would know of the other. With no such retry
  // allowed, stepping aside must not count as a failure.
  const own = { ...options, line: new Line(), maxDownloadChunkInternetRetry: 0 }
  const other = new DownloadFileNoHead(`${line.origin}/1.m4s`, file(), own)
  const arrival = other.start()
  // The first transfer must already be receiving. Otherwise it would have nothing to interrupt,
  // and its first request would carry no range.
  await expect.poll(() => other.stats.available).toBeGreaterThan(0)
  const wanted = new DownloadFileNoHead(`${line.origin}/2.m4s`, path.join(folder, '2.m4s'), own)
  const relax = wanted.hurry()
  await wanted.start()
  // The hurried transfer is complete, while the other has been held back. Its progress would be 1
  // if it had finished.
  expect(other.stats.writeProgress).toBe(0)
  // Ends the hurry, so that the other may go on. Its arrival is awaited only after this.
  relax()
  await arrival
  line.stop()
  expect((await readFile(file())).equals(bodyOf('/1.m4s', size))).toBe(true)
  const visits = host.visits.filter((visit) => visit.path === '/1.m4s')
  expect(visits.map(({ headers }) => headers.range)).toEqual(ranges)
})

describe('who waits for a transfer', () => {
  // Neither the timeout nor the pause between tries runs out within these tests. Whatever moves on
  // sooner does so because somebody hurries the transfer.
  const patient = { ...options, timeout: 60_000, retryTimeout: 60_000, maxDownloadChunkInternetRetry: 1 }
  test.each<[what: string, fault: Fault, times: number, requests: number]>([
    ['has a lost request sent again', { delay: 60_000 }, 1, 2],
    ['hears of each refusal, does not wait for the next try, and uses none up', { status: 503 }, 2, 3],
    ['loses nothing if the host is only slow', { delay: 3000 }, Infinity, 2],
  ])('%s', async (_what, fault, times, requests) => {
    host.plan('/1.m4s', fault, times)
    const transfer = new DownloadFileNoHead(`${host.origin}/1.m4s`, file(), { ...patient, line: new Line() })
    const onRefusal = vi.fn()
    const relax = transfer.hurry(onRefusal)
    const start = performance.now()
    await transfer.start()
    relax()
    // The first answer is due after 3000 ms. If it were dropped for a second request sent later
    // than 1400 ms after the start, the end would come after 3000 + 1400 = 4400 ms.
    if (times === Infinity) expect(performance.now() - start).toBeLessThan(4400)
    expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
    expect(host.visits).toHaveLength(requests)
    // Each 503 is reported. Silence is no refusal, so the delayed cases report nothing even though
    // a second request goes out.
    expect(onRefusal).toHaveBeenCalledTimes('status' in fault ? times : 0)
  })

  test('keeps the line from the others only once its host answers, and costs them no request', async () => {
    host.plan('/1.m4s', { delay: 500 })
    host.plan('/2.m4s', { delay: 700 })
    const line = new Line()
    // The numbers become the paths, so the wanted transfer answers after 500 ms, the late one
    // after 700 and the early one at once.
    const [wanted, late, early] = [1, 2, 3].map(
      (name) =>
        new DownloadFileNoHead(`${host.origin}/${name}.m4s`, path.join(folder, `${name}`), {
          ...patient,
          line,
        }),
    )
    const relax = wanted!.hurry()
    const arrivals = [wanted!.start(), late!.start()]
    await early!.start()
    // The early transfer has finished before the wanted one got a single byte, so a hurried
    // request that is still unanswered holds nobody up.
    expect(wanted!.stats.available).toBe(0)
    await Promise.all(arrivals)
    relax()
    // One request for each transfer: the late one was not made to ask again, although its answer
    // came while the wanted one was hurried.
    expect(host.visits).toHaveLength(3)
  })

  test('gets the rest by a new request when an answer falls silent', async () => {
    const size = 1_500_000
    host.serve({ size })
    const line = await startBadLine(host.origin, { bytesPerSecond: 2_000_000 })
    const transfer = new DownloadFileNoHead(`${line.origin}/1.m4s`, file(), { ...patient, line: new Line() })
    const arrival = transfer.start()
    // Bytes must have arrived before the line falls silent, so that it is a running answer that
    // stops and not a request that goes unanswered.
    await expect.poll(() => transfer.stats.available).toBeGreaterThan(0)
    line.forget()
    const relax = transfer.hurry()
    await arrival
    relax()
    line.stop()
    expect((await readFile(file())).equals(bodyOf('/1.m4s', size))).toBe(true)
  })
})

// A weak tag, marked `W/`, doesn't promise equal bytes, so parts can't be joined by it. A change
// date counts only if it is older than the answer: a file changed at 8:00:05 and sent in that same
// second could change once more without getting a new date.
test.each([
  [{ etag: '"1"' }, '"1"'],
  [{ etag: 'W/"1"' }, undefined],
  [{ etag: 'W/"1"', 'last-modified': 'Tue, 01 Jul 2025 08:00:04 GMT' }, 'Tue, 01 Jul 2025 08:00:04 GMT'],
  [{ 'last-modified': 'Tue, 01 Jul 2025 08:00:05 GMT' }, undefined],
])('of a file with %o, sent at 8:00:05, the version is %s', (headers, version) => {
  expect(versionOf({ date: 'Tue, 01 Jul 2025 08:00:05 GMT', ...headers })).toBe(version)
})

describe('a line that is gone for longer than a broken host is given', () => {
  test('and brings no answer', async () => {
    host.serve({ size: 40_000 })
    const line = await startBadLine(host.origin, { bytesPerSecond: 200_000 })
    const own = { ...options, timeout: SHORT }
    const transfer = new DownloadFileNoHead(`${line.origin}/1.m4s`, file(), own)
    const arrival = transfer.start()
    // The size is known as soon as the headers are there. The body needs about 0.2 seconds at this
    // speed, so the line vanishes in the middle of it.
    await expect.poll(() => transfer.stats.file_size).toBe(40_000)
    line.vanish()
    // Longer than three tries of 200 ms, which is all that a host gets when it is the host that
    // fails.
    await wait(1000)
    line.comeBack()
    await arrival
    line.stop()
    expect(await readFile(file())).toEqual(bodyOf('/1.m4s', 40_000))
  })

  test('and knows no way to the host, which was there before', async () => {
    const fails = (_name: string, _options: unknown, done: (error: Error) => void) =>
      done(Object.assign(new Error('Nobody by that name'), { code: 'ENOTFOUND' }))
    const loseNames = () => vi.spyOn(dns, 'lookup').mockImplementation(fails as typeof dns.lookup)
    const download = () => {
      // An address made of numbers needs no look-up, so the host has to be called by a name.
      const address = `${host.origin.replace('127.0.0.1', 'localhost')}/1.m4s`
      return new DownloadFileNoHead(address, file(), { ...options, timeout: 20 }).start()
    }
    let lookUp = loseNames()
    // The client has not yet heard from this name, so the transfer ends after its first try and
    // two retries, which makes three look-ups.
    await expect(download()).rejects.toThrow('TIMEOUT')
    expect(lookUp).toHaveBeenCalledTimes(3)
    lookUp.mockRestore()

    // Even this download, which fails, brings answers from the host. From then on the shared
    // client knows that the name once led somewhere.
    host.plan('/1.m4s', { cut: true })
    host.serve({ rest: { status: 200 } })
    await expect(download()).rejects.toThrow('CHUNK_ERROR')
    host.heal()
    lookUp = loseNames()
    const arrival = download()
    // More look-ups than the three that ended the first download: now the missing name is taken
    // for a lost network, and the transfer waits until names are found again.
    await expect.poll(() => lookUp.mock.calls.length).toBeGreaterThan(5)
    lookUp.mockRestore()
    await arrival
  })
})

test('a far host with addresses of both kinds is given the time to answer', async () => {
  // The `crowd` fills the queue of a host that is busy for a moment; the next connection takes a second.
  const far = new Worker(
    `const { createServer } = require('node:http')
    const server = createServer((_request, response) => response.end('far'))
    server.listen({ port: 0, host: '127.0.0.1', backlog: 1 }, () => {
      require('node:worker_threads').parentPort.postMessage(server.address().port)
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 800)
    })`,
    { eval: true },
  )
  // The port is posted just before the other thread goes to sleep for 800 ms. The sleep has to be
  // in a thread of its own, or it would stop this test as well.
  const [port] = (await once(far, 'message')) as [number]
  const crowd = Array.from({ length: 3 }, () => connect(port, '127.0.0.1'))
  await once(crowd[0] as Socket, 'connect')
  // Given several addresses, Node.js by default tries the next one after a short while. Nobody
  // listens at `::1` on this port, so the request succeeds only if the first address gets enough
  // time.
  const addresses = [
    { address: '127.0.0.1', family: 4 },
    { address: '::1', family: 6 },
  ]
  const findsBoth = (
    _name: string,
    _options: unknown,
    done: (error: null, found: typeof addresses) => void,
  ) => done(null, addresses)
  const lookUp = vi.spyOn(dns, 'lookup').mockImplementation(findsBoth as typeof dns.lookup)
  const { body } = await http.request(`http://far.test:${port}/`)
  expect(String(await body.read(Infinity))).toBe('far')
  lookUp.mockRestore()
  for (const socket of crowd) socket.destroy()
  await far.terminate()
})

test('a host is reached by its proxy, which is asked for again when it leads nowhere', async () => {
  // A proxy is sent the full address in the request line, which is why it can be parsed without a
  // base. This one passes the path on to the real host, so `vod.test` never has to exist.
  const proxy = createServer((asked, answer) => {
    const { pathname } = new URL(asked.url ?? '')
    get(host.origin + pathname, (found) => found.pipe(answer.writeHead(found.statusCode ?? 0, found.headers)))
  })
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve))
  const { port } = proxy.address() as AddressInfo
  // The first question is answered with a port where nobody listens, and each later one with the
  // working proxy.
  const resolveProxy = vi.fn().mockResolvedValueOnce('PROXY 127.0.0.1:1')
  resolveProxy.mockResolvedValue(`PROXY 127.0.0.1:${port}; DIRECT`)
  const own = { ...options, http: createHttpClient(resolveProxy) }
  const fetchFragment = () => new DownloadFileNoHead('http://vod.test/1.m4s?token=1', file(), own).start()

  await expect(fetchFragment()).rejects.toThrow('net::ERR_CONNECTION_REFUSED')
  await fetchFragment()
  await fetchFragment()
  expect(await readFile(file())).toEqual(bodyOf('/1.m4s'))
  // Two questions for three downloads: the failure made the client ask again, and the third
  // download used the proxy that had worked. The question holds only the origin, so the path and
  // its token are not passed on.
  expect(resolveProxy.mock.calls).toEqual([['http://vod.test/'], ['http://vod.test/']])

  // The proxies of a list are tried in its order. Node.js warns of some kinds.
  const warn = vi.spyOn(process, 'emitWarning').mockImplementation(() => undefined)
  const nowhere = '127.0.0.1:1'
  // The first list has three dead entries before the one that works. The second begins with a kind
  // that is not known and must be skipped, then a dead one, and finally goes to the host without
  // any proxy.
  for (const [answer, address] of [
    [`PROXY ${nowhere}; SOCKS5 ${nowhere};HTTPS ${nowhere}; PROXY 127.0.0.1:${port}`, 'http://vod.test'],
    [`UNKNOWN 127.0.0.1:${port}; SOCKS ${nowhere}; DIRECT`, host.origin],
  ] as const) {
    // A new client for each list, so that no proxy found earlier is used again.
    const { body } = await createHttpClient(async () => answer).request(`${address}/2.m4s`)
    expect(Buffer.concat(await body.read(Infinity))).toEqual(bodyOf('/2.m4s'))
  }
  warn.mockRestore()
  proxy.close()
})

test('with a size asked for first, what a killed run left is completed', async () => {
  // A new transfer each time: the first only tells the name of its part file, and the second has
  // to find that file on the disk, as after a restart.
  const transfer = () => new DownloadFile(`${host.origin}/1.m4s`, file(), options)
  const body = bodyOf('/1.m4s')
  await writeFile((transfer() as unknown as { partPath: string }).partPath, body.subarray(0, 1500))
  await transfer().start()
  // The first request learns the size of 4000. With 1500 bytes on the disk, the rest runs from
  // byte 1500 to the last one, 3999.
  expect(host.visits.map(({ headers }) => headers.range)).toEqual([undefined, 'bytes=1500-3999'])
  expect(await readFile(file())).toEqual(body)
})

describe('a fragment', () => {
  const link = (remoteUrl: string) => ({
    id: 'v1',
    bandwidth: 1,
    contentType: 'video' as const,
    remoteUrl,
    localUrl: path.join(folder, 'v1', '1.m4s'),
    index: 0,
  })
  // Listens before it starts the item, so that no early event is missed. An error resolves with
  // its text, so the tests compare both endings in the same way.
  const outcomeOf = (item: Download) =>
    new Promise((resolve) => {
      item.events.once('end', () => resolve('end'))
      item.events.once('error', (_item, text) => resolve(text))
      item.start()
    })

  beforeEach(() => appSettings.load({ appDir: folder, useHeadRequests: false, times: { RETRY_TIMEOUT: 10 } }))

  test('begins again when the network changes, and ends once', async () => {
    // The first two requests use up one code each. After that `shift` gives undefined, and the
    // real client takes over.
    const codes = ['net::ERR_NETWORK_CHANGED', 'net::ERR_HTTP2_PROTOCOL_ERROR']
    const changing: HttpClient = {
      request(address, request) {
        const code = codes.shift()
        return code ? Promise.reject(new NetworkFailure(code)) : http.request(address, request)
      },
    }
    const item = new Download(link(`${host.origin}/1.m4s`), { ...tools, http: changing })
    expect(await outcomeOf(item)).toBe('end')
    expect(item).toMatchObject({ status: 'FINISHED', stats: { downloaded: 4000 } })
  })

  test('passes on why the network is gone', async () => {
    const suspended: HttpClient = {
      request: () => Promise.reject(new NetworkFailure('net::ERR_NETWORK_IO_SUSPENDED')),
    }
    expect(await outcomeOf(new Download(link('https://vod.test/1'), { ...tools, http: suspended }))).toBe(
      'net::ERR_NETWORK_IO_SUSPENDED',
    )
  })

  test('tells those who wait for it that it was stopped', async () => {
    host.plan('/1.m4s', { delay: 60_000 })
    const item = new Download(link(`${host.origin}/1.m4s`), options)
    const outcome = outcomeOf(item)
    // The request has reached the host, whose answer is a minute away, so the stop meets a
    // transfer that is still waiting.
    await expect.poll(() => host.visits).toHaveLength(1)
    await item.stop()
    expect(await outcome).toBe('ABORTED')
  })
})
