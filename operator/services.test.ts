/*
 * Runs the whole operator over real HTTPS requests and checks its answers together with what its
 * journal and state say afterwards. One operator serves all tests of the file, while each test
 * gets its own client, which holds the cookie and the token of one customer. Most tests sign on
 * first, then send request lines such as "GET /path" and compare the replies. The control
 * connection stands apart from the client: it changes the operator's situation and reads the
 * journal, where the reason for a refusal is found.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { TestClient } from './testing/test-client'
import { testOperator } from './testing/test-client'

let operator: Awaited<ReturnType<typeof testOperator>>
let client: TestClient

beforeAll(async () => {
  operator = await testOperator()
})
afterAll(() => operator.close())
// The tests share one operator, so each begins with a reset: a terminal registered for hugo or
// tokens made to expire in one test would spoil another. A new client starts without cookie or
// token.
beforeEach(async () => {
  client = await operator.client()
  await operator.control.do({ type: 'reset' })
})

const mine = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
/**
 * The defaults make a request that is granted to camille for V1. The table of refusals changes
 * single arguments of it, so that the changed one is the cause of the refusal.
 */
const movie = (video: string, usage = 'DOWNLOAD', quality = 'HD', household = 'HH1') =>
  `GET /playback/v2/auth/accountToken/videos/${video}/movie?terminalModel=PC_WIN&terminalId=J-${household}&usage=${usage}&quality=${quality}`

// The steps build on one another: the token comes from signing on, and the play session that is
// given back is the one opened by the request for the film.
test('a customer signs on, finds his film, gets what its download needs and gives the play session back', async () => {
  await client.signOn('camille')
  const identity = await client.send('GET /sso/identity/?serv=WNXSVC&info=sau&drelm-cooses&drelm-mco=MCO=XYZ')
  expect(identity.text).toContain('<ident name="sau" value=')
  const read = async (line: string) => (await client.send(line)).json()

  expect(await read('GET /cadmo/v12/auth/accountToken?applicationFamily=PC12')).toMatchObject({
    householdId: 'HH1',
    application: 'PCAPP',
    accountStatus: 'REGISTERED',
  })
  expect(await read('GET /cadmo/v12/auth/accountToken/network-info')).toEqual({ inAllowedCountry: true })
  expect(await read('GET /cadmo/v12/applications/PCAPP/catalogs')).toContainEqual({
    id: 'C1',
    advisory: 'ALLPUBLIC',
  })
  expect(await read(`GET ${mine}`)).toMatchObject({
    nature: 'COMPOSITE',
    categories: [{ id: 'K1' }, { id: 'K2' }],
  })

  const films = (await read(`GET ${mine}/categories/K1`)) as { articles: { items: object[] } }
  expect(films.articles.items[0]).toMatchObject({
    id: 'A1',
    type: 'VIDEO',
    orderInfo: { videoId: 'V1', usage: 'RENT', quality: 'HD', eligibleTerminalModels: ['PC_WIN', 'STB'] },
  })
  // Only the title's own answer has its texts.
  expect(films.articles.items[0]).not.toHaveProperty('synopsis')
  expect(await read(`GET ${mine}/articles/V1`)).toHaveProperty('synopsis')
  expect(await read(`GET ${mine}/articles`)).toHaveLength(4)

  // `toEqual` admits no further field in the answer, while the two protection entries may hold
  // more than is named. The address comes from the operator because its port is chosen anew at
  // each start.
  expect(await read(movie('V1'))).toEqual({
    streamUrl: `${operator.address}/media/file-1001/manifest.mpd`,
    mediaId: 'M1001',
    sessionId: 'PS1',
    protectionData: [
      expect.objectContaining({ keySystem: 'com.microsoft.playready' }),
      expect.objectContaining({ keySystem: 'com.widevine.alpha', laUrl: '/widevine/M1001' }),
    ],
  })
  const poster = await client.send('GET /images/covers/A1.jpg')
  expect(poster.headers['content-type']).toBe('image/jpeg')
  // The request for the film has opened PS1, and it stays open until the DELETE below; asking for
  // the state before and after shows that this call closes it.
  expect(Object.keys((await operator.control.state()).openPlaySessions)).toEqual(['PS1'])
  await client.send('DELETE /playback/v2/videos/PS1')
  expect((await operator.control.state()).openPlaySessions).toEqual({})

  const goodbye = await client.send('GET /sso/logout')
  // The client does not take over cookies from an answer, so the identity request that follows
  // still carries the old sign-on cookie.
  expect(goodbye.headers['set-cookie']).toHaveLength(2)
  expect((await client.send('GET /sso/identity/?serv=WNXSVC&info=sau&drelm-mco=MCO=XYZ')).text).toContain(
    '1000',
  )

  const journal = await operator.control.journal()
  // Counts remarks over the whole test: one request draws some, all others none. A new step that
  // draws a remark changes this number.
  expect(journal.filter(({ remarks }) => remarks.length)).toHaveLength(1)
  // Addresses are compared without their query. The state was read between the DELETE and the
  // logout, yet is not in the list: calls to the control address leave no entry among these.
  expect(journal.map(({ method, address }) => `${method} ${address.split('?')[0]}`).slice(-4)).toEqual([
    'GET /images/covers/A1.jpg',
    'DELETE /playback/v2/videos/PS1',
    'GET /sso/logout',
    'GET /sso/identity/',
  ])
})

// Posts the form with e-mail and password, where `signOn` of the client sends only the customer's
// name.
test('the sign-on page takes a password, refuses a wrong one, and lets a known customer through', async () => {
  const page = '/sso/page?service=wnx&webViewMode=1.1'
  const form = (password: string) => `email=Camille.Tressange@courriel.example&password=${password}`
  // The wrong password contains a quotation mark and a tag, characters that have a meaning in
  // HTML. The refusal must come as a page with its message, and without a cookie.
  const refused = await client.send(`POST ${page}`, form('"><b>'))
  expect(refused.text).toContain('mot de passe est incorrect')
  expect(refused.headers).not.toHaveProperty('set-cookie')

  const accepted = await client.send(`POST ${page}`, form('ciravel'))
  // A missing cookie becomes an empty string, so that the pattern below reports it.
  const [cookie = ''] = accepted.headers['set-cookie'] ?? []
  expect(cookie).toMatch(/^quorix=.+; Path=\/; Secure; HttpOnly; SameSite=None$/)
  // A request sends back only the name and value of a cookie; the attributes after the first
  // semicolon are for the receiver. The client must be given it by hand.
  client.cookie = cookie.split(';')[0]!
  // With the cookie, the page leads straight back to the application, by the scheme that
  // `startOperator` uses when none is given. `redirect=false` brings up the form even for a
  // customer who is signed on.
  expect((await client.send(`GET ${page}`)).text).toContain("location.href = 'ciravel://login'")
  expect((await client.send(`GET ${page}&redirect=false`)).text).toContain('S’identifier')
})

const users = '/cadmo/v12/users'
const licences = '/licence/v1/auth/accountToken/widevine'
/**
 * The id follows the household, as in `movie`: HH1 gives "J-HH1". A terminal of another household
 * is thus easy to ask for, as the rows for camille with HH2 and hugo with HH1 do.
 */
const terminal = (household: string) => ({ terminalModel: 'PC_WIN', uniqueId: `J-${household}` })

// A row holds the customer, the request line, the expected status and code, a part of the reason
// in the journal and, if needed, a body. An undefined code means that the answer carries none. The
// batch has 21 well-formed hits, one more than the 20 allowed, so only its size can be the cause.
// The cover's address ends in "%A", an escape that lacks its second digit.
test.each([
  ['nobody', `GET ${mine}`, 401, undefined, 'no header tv_token'],
  ['camille', movie('V7'), 400, 2355, 'no valid order of V7'],
  ['camille', movie('V1', 'PERMANENT_DOWNLOAD'), 403, 2364, 'V1'],
  ['camille', movie('V1', 'DOWNLOAD', '4K'), 500, 2349, 'lower quality'],
  ['camille', movie('V1', 'STREAM'), 400, 2301, 'usage STREAM'],
  ['camille', movie('V1', 'DOWNLOAD', 'HD', 'HH2'), 403, 2337, 'no terminal of HH1'],
  ['camille', `GET ${mine}/articles/A99`, 404, 60, 'no article A99'],
  ['camille', `GET ${mine.replace('C1', 'C2')}`, 404, 60, 'no catalogue C2'],
  ['basile', `GET ${mine}`, 400, 2301, 'belongs to PCDOM'],
  ['jeanne', movie('V19', 'DOWNLOAD', 'HD', 'HH2'), 400, 2344, 'decoder only'],
  ['hugo', `GET ${mine}`, 403, 2337, 'no registered terminal'],
  ['marius', `GET ${mine}`, 403, 2332, 'closed'],
  ['agathe', `GET ${mine}`, 403, 2332, 'closed'],
  ['theo', `GET ${mine}`, 403, 2308, 'another country'],
  ['ines', `POST ${users}`, 403, 2367, 'no further terminal', terminal('HH6')],
  ['hugo', `POST ${users}`, 400, 2301, 'not a terminal', terminal('HH1')],
  [
    'camille',
    `POST ${licences}/M1007`,
    400,
    2355,
    'Invalid ticket',
    { type: 'licence', version: 1, keyIds: ['0'.repeat(32)] },
  ],
  ['camille', 'DELETE /playback/v2/videos/fake', 404, 60, 'no play session'],
  ['camille', 'POST /cadmo/v12/about', 405, undefined, 'not served here'],
  ['camille', 'GET /images/covers/%E0%A4%A.jpg', 400, undefined, 'not properly encoded'],
  [
    'camille',
    'POST /analytics/batch',
    400,
    undefined,
    '21 hits',
    Array(21).fill('v=1&t=event&tid=1&uid=1&qt=5').join('\n'),
  ],
])('%s: %s is refused with %i, code %s', async (user, line, status, code, reason, body?: unknown) => {
  // For "nobody" the client stays without cookie and token, which is the case to be tested.
  if (user !== 'nobody') await client.signOn(user)
  const answer = await client.send(line, body)
  // Reading the code parses the body, so a refusal that is not JSON fails here as well.
  expect([answer.status, (answer.json() as { code?: number }).code]).toEqual([status, code])
  // The refused request was the last one sent, so its entry is the last, after those of signing
  // on.
  expect((await operator.control.journal()).at(-1)?.remarks.join()).toContain(reason)
})

test.each([
  '/portal/',
  '/portal/serie/S12',
  '/portal/serie/S12/titre/episode/V121/episode',
  '/portal/mot-de-passe-oublie',
  '/portal/donnees-personnelles',
  '/assistance/',
  '/assistance/copie-numerique',
  '/assistance/ancien-lecteur',
])('the application finds the page %s that it leads to', async (address) => {
  // The closing tag tells a page from a refusal, which comes as JSON. No one signs on here: the
  // pages must open without a customer.
  expect((await client.send(`GET ${address}`)).text).toContain('</html>')
})

// Hugo's library is refused in the table above for want of a terminal; here the same request
// succeeds after registration, with the token taken before it.
test('a first terminal is registered, and the library opens', async () => {
  await client.signOn('hugo')
  expect((await client.send(`POST ${users}`, terminal('HH5'))).status).toBe(204)
  expect((await client.send(`GET ${mine}`)).status).toBe(200)
})

test('expired tokens are told apart from later ones, and a record that shows one is marked', async () => {
  await client.signOn('camille')
  // Kept aside because `renewToken` overwrites the client's token, and the old one is needed again
  // below.
  const old = client.token
  await operator.control.do({ type: 'expire-tokens' })
  const refused = await client.send(`GET ${mine}`)
  // Code 42 marks an expired token; a request without any token also gets 401, but no code.
  expect([refused.status, refused.json()]).toMatchObject([401, { code: 42 }])
  // The cookie outlives the tokens, so a new one is had without signing on again. Tokens issued
  // after the expiry are valid.
  await client.renewToken()
  expect((await client.send(`GET ${mine}`)).status).toBe(200)

  const logs = 'POST /cadmo/v12/auth/accountToken/applications/PCAPP/logs/errors'
  // Sends the expired token in the body, where it must still be recognised. The valid one in the
  // header draws no remark, since only address and body are inspected.
  await client.send(logs, { origin: 'WNX', data: old })
  expect((await operator.control.journal()).at(-1)?.remarks).toEqual([
    'a platform token stands in the address or the body',
  ])
})

test('the seed holds every kind of title and order that the application tells apart', async () => {
  await client.signOn('jeanne')
  const articles = (await client.send(`GET ${mine}/articles`)).json() as Item[]
  type Item = {
    id: string
    type: string
    duration?: number
    orderInfo: Record<string, unknown>
    videos?: Item[]
    episodes?: Item[]
    seriesInfo?: { seasonInfo: { id: string; browsable: boolean }[] }
  }
  // Returns a list, as one title can stand in the library more than once: A9 was both bought and
  // rented and has an item for each order.
  const at = (id: string) => articles.filter((item) => item.id === id)
  expect(articles.length).toBeGreaterThan(30)
  expect(at('A9').map(({ orderInfo }) => orderInfo.usage)).toEqual(['SELL', 'RENT'])
  expect(at('A12')[0]?.orderInfo).toMatchObject({ type: 'GIFT', giftId: expect.any(String) })
  // An undefined duration is expected here and in S11: the seed must keep titles without one,
  // beside those that have it.
  expect(at('PK1')[0]?.videos?.map(({ duration }) => duration)).toEqual([undefined, 124])
  expect(at('A17')).toHaveLength(1)
  expect(at('S11')[0]?.episodes?.map(({ duration }) => duration)).toEqual([52, undefined, 55])
  expect(at('S11')[0]?.seriesInfo?.seasonInfo.map(({ browsable }) => browsable)).toEqual([true, true, false])
  expect((await client.send('GET /cadmo/v12/applications/PCAPP/seasons/S12')).json()).toMatchObject({
    id: 'S12',
  })

  // Of this season two episodes were ordered; the others are offered with its texts.
  const episodesOf = (season: Item | undefined) =>
    season?.episodes?.map(({ id, orderInfo }) => [id, orderInfo?.ticketId])
  const ordered = [
    ['V221', 'T2-S22-221'],
    ['V222', 'T2-S22-222'],
  ]
  // The list of all articles gives only the ordered episodes of a season; the season's own answer
  // adds the one on offer.
  expect(episodesOf(at('S22')[0])).toEqual(ordered)
  const season = (await client.send(`GET ${mine}/articles/S22`)).json() as Item
  expect(episodesOf(season)).toEqual([...ordered, ['V223', undefined]])

  // The id alone would not do, because of A9; together with the ticket, or the order's id where
  // there is no ticket, it must be unique. A duplicate makes the set smaller than the list.
  const ids = articles.flatMap(({ id, orderInfo }) => [`${id} ${String(orderInfo.ticketId ?? orderInfo.id)}`])
  expect(new Set(ids).size).toBe(ids.length)
})

test('whoever has a part of a media file gets the rest, unless it is another file by now', async () => {
  const line = 'GET /media/file-1001/video-540/init.mp4'
  const whole = await client.send(line)
  // Asks for everything from byte 100 on, provided that the file still has the given version;
  // otherwise `if-range` calls for the whole file.
  const ask = (version: unknown) =>
    client.send(line, undefined, { range: 'bytes=100-', 'if-range': String(version) })
  const rest = await ask(whole.headers['etag'])
  expect([rest.status, rest.headers['etag']]).toEqual([206, whole.headers['etag']])
  // Positions count from 0 and include the last byte: of a file of 1000 bytes the rest is "bytes
  // 100-999/1000".
  expect(rest.headers['content-range']).toBe(`bytes 100-${whole.body.length - 1}/${whole.body.length}`)
  expect(rest.body.equals(whole.body.subarray(100))).toBe(true)
  // With another version the answer must be 200 and complete, or the client would join parts of
  // two different files.
  expect(await ask('"other"')).toMatchObject({ status: 200, text: whole.text })
})

test('the huge library has the size that was asked for', async () => {
  await operator.control.do({ type: 'scenario', change: { hugeLibrary: { titles: 300, categories: 7 } } })
  await client.signOn('archives')
  const { categories } = (await client.send(`GET ${mine}`)).json() as { categories: { nbArticles: number }[] }
  // 300 titles in 7 categories make 42 each with 6 left over, which go one each to the first six:
  // 6 × 43 + 42 = 300.
  expect(categories.map(({ nbArticles }) => nbArticles)).toEqual([43, 43, 43, 43, 43, 43, 42])
  expect((await client.send(`GET ${mine}/articles`)).json()).toHaveLength(300)
})
