/*
 * Replays one customer's visit against a test operator, request by request, then checks the
 * answers and the operator's journal. A separate client signs on, and its cookie and token are
 * split over the clients that send the transcript. Order matters: the licence request needs the
 * key id from the manifest answered before it, and the journal must list the same lines in the
 * same sequence.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { testOperator } from './testing/test-client'

let operator: Awaited<ReturnType<typeof testOperator>>

beforeAll(async () => {
  operator = await testOperator()
})
afterAll(() => operator.close())

const mine = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
/**
 * Already has a query string, so the transcript appends further parameters with `&`.
 */
const movie = '/playback/v2/auth/accountToken/videos/V1/movie?terminalModel=PC_WIN&terminalId=J-HH1'

/** From the sign-on to the sign-out, each request with the identity that the application sends: cookie or token. */
const transcript: readonly (readonly [who: 'cookie' | 'token' | 'nobody', line: string])[] = [
  ['cookie', 'GET /sso/identity/?serv=WNXSVC&info=sau&drelm-cooses&drelm-mco=MCO=XYZ'],
  ['cookie', 'GET /tvinit/token?rightNature=NATIVE&originId=12U&rightType=INTERNET'],
  ['token', 'GET /cadmo/v12/auth/accountToken?applicationFamily=PC12'],
  ['token', 'GET /cadmo/v12/auth/accountToken/network-info'],
  ['nobody', 'GET /updates/latestv2.json'],
  ['cookie', `GET /gid?sig=${'0f'.repeat(32)}`],
  ['nobody', 'GET /cadmo/v12/applications/PCAPP/catalogs'],
  ['token', `GET ${mine}`],
  ['token', `GET ${mine}/categories/K1`],
  ['token', `GET ${mine}/categories/K2`],
  ['token', `GET ${mine}/articles`],
  ['token', `GET ${mine}/articles/V1`],
  ['token', `GET ${movie}&usage=DOWNLOAD&quality=HD`],
  ['nobody', 'GET /images/covers/A1.jpg'],
  ['nobody', 'GET /images/banners/A1.jpg'],
  ['nobody', 'GET /media/file-1001/manifest.mpd'],
  ['nobody', 'GET /drm/certificate'],
  ['token', 'POST /licence/v1/auth/accountToken/widevine/M1001'],
  ['nobody', 'GET /media/file-1001/video-540/init.mp4'],
  ['nobody', 'DELETE /playback/v2/videos/PS1'],
  ['cookie', 'GET /sso/logout'],
]

test('a whole visit: sign-on, catalogue, download, licence, removal and sign-out', async () => {
  const customer = await operator.client()
  await customer.signOn('camille')
  const clients = {
    cookie: await operator.client(),
    token: await operator.client(),
    nobody: await operator.client(),
  }
  // Each client holds one credential at most, so a request has to succeed on the identity listed
  // beside it.
  clients.cookie.cookie = customer.cookie
  clients.token.token = customer.token
  // The last comparison allows the transcript's requests and no others, so whatever the sign-on
  // left in the journal has to go first.
  await operator.control.do({ type: 'clear-journal' })

  const answers = new Map<string, string>()
  for (const [who, line] of transcript) {
    // Until the manifest has been answered nothing matches and `keyId` is undefined; the message
    // built from it is then dropped, since only the POST sends one.
    const keyId = /default_KID="([^"]+)"/.exec(answers.get('GET /media/file-1001/manifest.mpd') ?? '')?.[1]
    const message = JSON.stringify({ type: 'licence', version: 1, keyIds: [keyId?.replaceAll('-', '')] })
    const { status, headers, text, body } = await clients[who].send(
      line,
      line.startsWith('POST') ? Buffer.from(message) : undefined,
    )
    // The line stands on both sides so that a failure names the request.
    expect([line, status]).toEqual([line, line.startsWith('DELETE') || line.endsWith('logout') ? 204 : 200])
    if (status === 200) expect(Number(headers['content-length'])).toBe(body.length)
    answers.set(line, text)
  }

  // The rental's licence ends with its watching window.
  const film = JSON.parse(answers.get(`GET ${mine}/articles/V1`)!) as {
    orderInfo: { maxWatchingDate: number }
  }
  // `toMatchObject` compares array lengths, so exactly one key must come back for the one asked
  // for.
  expect(JSON.parse(answers.get('POST /licence/v1/auth/accountToken/widevine/M1001')!)).toMatchObject({
    keys: [{ status: 'usable' }],
    expires: film.orderInfo.maxWatchingDate,
  })
  const journal = await operator.control.journal()
  expect(journal.map(({ method, address }) => `${method} ${address}`)).toEqual(
    transcript.map(([, line]) => line),
  )
  expect(journal.flatMap(({ remarks }) => remarks)).toEqual([])
})
