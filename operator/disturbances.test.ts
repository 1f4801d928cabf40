/*
 * Runs a real operator and checks what a customer's client sees after commands to the control
 * address. The tests share one operator, one folder and the variables below, so they must run one
 * after another. Each starts from a reset. Those that restart the operator call `begin` again,
 * which replaces operator, client and control for the tests that follow.
 */
import { once } from 'node:events'
import { mkdtemp, readFile, rm, stat } from 'node:fs/promises'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { OperatorControl } from './control-client'
import type { Outcome } from './http/faults'
import { startOperator } from './start-operator'
import type { RunningOperator } from './start-operator'
import { TestClient } from './testing/test-client'

let folder: string
let operator: RunningOperator
let client: TestClient
let control: OperatorControl

/**
 * Port 0 lets the system choose a free port, so the address may differ after a restart and both
 * clients must be made anew. The folder stays the same, which lets the operator find what it had
 * stored.
 */
const begin = async () => {
  operator = await startOperator({ port: 0, folder })
  client = await TestClient.of(operator)
  control = new OperatorControl(operator.address, await readFile(operator.certificate, 'utf8'))
}

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'operator-'))
  await begin()
})
// Closes whichever operator `begin` started last.
afterAll(async () => {
  await operator.close()
  await rm(folder, { recursive: true })
})
// The promise is returned, so a test does not begin before the reset is done.
beforeEach(() => control.do({ type: 'reset' }))

/**
 * The faults below name only `/covers/A1`, a part of this address.
 */
const poster = 'GET /images/covers/A1.jpg'

// A number is the status of an answer that arrives. A pattern is for a broken connection, whose
// error is worded differently depending on where it breaks.
test.each<[string, Outcome, RegExp | number]>([
  ['another answer', { type: 'refuse', status: 403, code: 2367 }, 403],
  ['a page', { type: 'page', status: 503 }, 503],
  ['a redirection', { type: 'redirect' }, 302],
  ['no answer', { type: 'drop' }, /closed|ECONNRESET/],
  ['half an answer', { type: 'cut' }, /closed|terminated|aborted/],
  ['a length that is too great', { type: 'length', value: 1e6 }, /closed|terminated|aborted/],
])('the control address provokes %s once', async (_name, outcome, expected) => {
  await control.do({ type: 'fault', fault: { address: '/covers/A1', times: 1, outcome } })
  const answer = client.send(poster)
  if (typeof expected === 'number') expect((await answer).status).toBe(expected)
  else await expect(answer).rejects.toThrow(expected)
  // The fault was ordered for one time, so the second request must get the ordinary answer.
  expect((await client.send(poster)).status).toBe(200)
})

test('an answer without length, and a late one', async () => {
  const outcome = { type: 'length', value: null } as const
  await control.do({ type: 'fault', fault: { address: '/covers/A1', delay: 150, times: 1, outcome } })
  expect((await client.send(poster)).headers).not.toHaveProperty('content-length')
  expect((await client.send(poster)).headers).toHaveProperty('content-length')
  // Entries come in order of arrival, so the delayed request is first. This relies on the reset
  // having emptied the journal and on the control requests not being in it.
  const [late, prompt] = (await control.journal()).map(({ startedAt, endedAt }) => endedAt! - startedAt)
  // One millisecond of leeway, because timer and clock are rounded separately.
  expect(late).toBeGreaterThanOrEqual(149)
  expect(prompt).toBeLessThan(late!)
})

test('only the platform announces maintenance, and the page can read it whatever origin it gave', async () => {
  await control.do({ type: 'scenario', change: { maintenance: 'PC_SERVICE' } })
  // Sends the operator's own origin, yet the answer must still name that of the application.
  const about = await client.send('GET /cadmo/v12/about', undefined, { origin: operator.address })
  expect(about.headers).toMatchObject({
    x_vod_maintenance_code: 'PC_SERVICE',
    'access-control-allow-origin': 'https://app.ciravel.localhost',
    'access-control-expose-headers': 'X_VOD_MAINTENANCE_CODE',
  })
  expect((await client.send(poster)).headers).not.toHaveProperty('x_vod_maintenance_code')
})

test('commands that make no sense, or come from a foreign page, change nothing', async () => {
  const before = await control.state()
  // Goes through the plain client, because `control.do` accepts only well-formed commands by type
  // and cannot set an origin.
  const ask = (command: unknown, headers = {}) => client.send('POST /control/commands', command, headers)
  expect((await ask({ type: 'fault', fault: { address: '/', delay: 'long' } })).status).toBe(400)
  expect((await ask({ type: 'scenario', change: { maintenance: 'SOMETIMES' } })).status).toBe(400)
  // The last is a season; its number is also that of a film.
  for (const article of ['A99', 'S11'])
    expect((await ask({ type: 'provide-anew', article })).status).toBe(400)
  // One fragment is the least allowed, so 0 lies just outside the range.
  const madeUp = { fragments: 0, bytes: 5 }
  expect((await ask({ type: 'provide-anew', article: 'A2', madeUp })).status).toBe(400)
  // Every ordinary object inherits `constructor`, so a lookup that did not ask for own keys would
  // find a kind of that name.
  expect((await ask({ type: 'constructor' })).status).toBe(400)
  // The command itself is valid, so the 403 can only come from the foreign origin.
  expect((await ask({ type: 'reset' }, { origin: 'https://elsewhere.example' })).status).toBe(403)
  expect(await control.state()).toEqual(before)
})

test('a film, an episode and a season are withdrawn', async () => {
  await client.signOn('jeanne')
  const withdrawn = ['A2', 'A111', 'S21']
  await control.do({ type: 'scenario', change: { withdrawn } })
  const mine = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
  for (const id of withdrawn) expect((await client.send(`GET ${mine}/articles/${id}`)).status).toBe(404)
  // An episode that was not named is still there, so the 404s above do not come from the address
  // or the sign-on.
  expect((await client.send(`GET ${mine}/articles/A112`)).status).toBe(200)
})

test('a title is ordered anew and provided anew', async () => {
  await client.signOn('camille')
  const article = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1/articles/V2'
  const movie = '/playback/v2/auth/accountToken/videos/V2/movie?terminalModel=PC_WIN&terminalId=J-HH1'
  // Fetches the order and the film's file together, since `order-anew` shows in the ticket and
  // `provide-anew` in the media id.
  const look = async () => [
    (await client.send(`GET ${article}`)).json(),
    (await client.send(`GET ${movie}&usage=DOWNLOAD&quality=HD`)).json(),
  ]
  expect(await look()).toMatchObject([{ orderInfo: { ticketId: 'T1-A2' } }, { mediaId: 'M1002' }])
  await control.do({ type: 'order-anew', household: 'HH1', article: 'A2' })
  await control.do({ type: 'provide-anew', article: 'A2' })
  expect(await look()).toMatchObject([
    { orderInfo: { ticketId: 'T1-A2-n2', videoId: 'V2' } },
    { mediaId: 'M1002-2', streamUrl: expect.stringContaining('/media/file-1002-2/') },
  ])

  // The second `provide-anew` within this test, hence revision 3. A made-up title is in the clear,
  // so its list of protection data is empty.
  await control.do({ type: 'provide-anew', article: 'A2', madeUp: { fragments: 40, bytes: 5000 } })
  expect(await look()).toMatchObject([{}, { mediaId: 'M1002-3', protectionData: [] }])
  expect((await client.send('GET /media/file-1002-3/manifest.mpd')).text).toContain('<MPD')
})

test('a film that is sold in the clear can be replaced by a made-up one, too', async () => {
  await control.do({ type: 'provide-anew', article: 'A36', madeUp: { fragments: 40, bytes: 5000 } })
  // In a DASH manifest `r` counts the repetitions after the first segment, so 40 fragments give
  // 39.
  expect((await client.send('GET /media/file-1036-2/manifest.mpd')).text).toContain('r="39"')
})

test('a customer whose library was changed orders from the new one', async () => {
  await control.do({ type: 'scenario', change: { accounts: { solene: { library: 'small' } } } })
  // Works only if the order is looked up in the changed library, and the new ticket ends in `-n2`.
  await control.do({ type: 'order-anew', household: 'HH4', article: 'A2' })
  await client.signOn('solene')
  const article = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1/articles/V2'
  expect((await client.send(`GET ${article}`)).json()).toMatchObject({ orderInfo: { ticketId: 'T4-A2-n2' } })
})

test('a customer who has registered can be made one who has not', async () => {
  await client.signOn('hugo')
  const register = () => client.send('POST /cadmo/v12/users', { terminalModel: 'PC_WIN', uniqueId: 'J-HH5' })
  const status = async () =>
    (await client.send('GET /cadmo/v12/auth/accountToken?applicationFamily=PC12')).json()
  // Puts a registration into the operator's memory. The scenario change below must remove it, or
  // the status would not go back.
  await register()
  expect(await status()).toMatchObject({ accountStatus: 'REGISTERED' })
  const accounts = { hugo: { accountStatus: 'NOT_REGISTERED' } } as const
  await control.do({ type: 'scenario', change: { accounts } })
  expect(await status()).toMatchObject({ accountStatus: 'NOT_REGISTERED' })
})

test('the services end at once, though somebody has just connected', async () => {
  // Connects without a TLS handshake or a request, so `close` must not wait for this socket to
  // finish. The listener is needed because an `error` event that nobody handles would be thrown.
  const socket = connect(Number(new URL(operator.address).port), '127.0.0.1').on('error', () => undefined)
  await once(socket, 'connect')
  await operator.close()
  await begin()
})

test('after a restart customers are still signed on, and rentals that are over are rented again', async () => {
  await client.signOn('camille')
  // Saved first, because `begin` replaces the client with one that is not signed on.
  const { cookie, token } = client
  await operator.close()
  // Moves the clock six days ahead. Only `Date` is replaced: with false timers as well, network
  // and operator could come to a halt.
  vi.useFakeTimers({ now: Date.now() + 6 * 86_400_000, toFake: ['Date'] })
  try {
    await begin()
    Object.assign(client, { cookie, token })
    const article = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1/articles/V1'
    // The old token no longer serves after six days. Renewing it without another sign-on shows
    // that the session outlived the restart.
    expect((await client.send(`GET ${article}`)).json()).toMatchObject({ code: 42 })
    await client.renewToken()
    const film = (await client.send(`GET ${article}`)).json()
    expect(film).toMatchObject({ orderInfo: { ticketId: 'T1-A1-n2', maxWatchingDate: expect.any(Number) } })
  } finally {
    // Runs after a failure too, so that later tests do not inherit the shifted date.
    vi.useRealTimers()
  }
})

test('the certificate is made once, for programs that start together too, and only its owner reads the key', async () => {
  // A folder of its own, still without a certificate, so that the three programs really compete to
  // make one.
  const other = await mkdtemp(join(tmpdir(), 'operator-'))
  const together = await Promise.all(
    [1, 2, 3].map(() => startOperator({ port: 0, folder: other, fresh: true })),
  )
  // Equal key hashes show that all three took up the same certificate, whichever was first.
  expect(new Set(together.map(({ spki }) => spki)).size).toBe(1)
  const { mode } = await stat(together[0]!.certificate)
  // Windows keeps rights elsewhere, and gives a new file those of the user's folder.
  if (process.platform !== 'win32') expect(mode & 0o777).toBe(0o600)
  await Promise.all(together.map((each) => each.close()))
  await rm(other, { recursive: true })
})
