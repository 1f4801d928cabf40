import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { OperatorControl } from './control-client'
import { startOperator } from './start-operator'
import type { RunningOperator } from './start-operator'
import { TestClient } from './test-client'

let folder: string
let operator: RunningOperator

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'operator-'))
  operator = await startOperator({ port: 0, folder, fresh: true })
})
afterAll(async () => {
  await operator.close()
  await rm(folder, { recursive: true })
})

const mine = '/cadmo/v12/auth/accountToken/applications/PCAPP/my-videos/catalogs/C1'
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
  ['nobody', 'GET /images/covers/A1.svg'],
  ['nobody', 'GET /images/banners/A1.svg'],
  ['nobody', 'GET /media/file-1001/manifest.mpd'],
  ['nobody', 'GET /drm/certificate'],
  ['token', 'POST /licence/v1/auth/accountToken/widevine/M1001'],
  ['nobody', 'GET /media/file-1001/video-540/init.mp4'],
  ['nobody', 'DELETE /playback/v2/videos/PS1'],
  ['cookie', 'GET /sso/logout'],
]

test('a whole visit: sign-on, catalogue, download, licence, removal and sign-out', async () => {
  const customer = await TestClient.of(operator)
  await customer.signOn('camille')
  const clients = {
    cookie: await TestClient.of(operator),
    token: await TestClient.of(operator),
    nobody: await TestClient.of(operator),
  }
  clients.cookie.cookie = customer.cookie
  clients.token.token = customer.token
  const control = new OperatorControl(operator.address, await readFile(operator.certificate, 'utf8'))
  await control.do({ type: 'clear-journal' })

  const answers = new Map<string, string>()
  for (const [who, line] of transcript) {
    const keyId = /default_KID="([^"]+)"/.exec(answers.get('GET /media/file-1001/manifest.mpd') ?? '')?.[1]
    const message = JSON.stringify({ type: 'licence', version: 1, keyIds: [keyId?.replaceAll('-', '')] })
    const { status, headers, text, body } = await clients[who].send(
      line,
      line.startsWith('POST') ? Buffer.from(message) : undefined,
    )
    expect([line, status]).toEqual([line, line.startsWith('DELETE') || line.endsWith('logout') ? 204 : 200])
    if (status === 200) expect(Number(headers['content-length'])).toBe(body.length)
    answers.set(line, text)
  }

  // The rental's licence ends with its watching window.
  const film = JSON.parse(answers.get(`GET ${mine}/articles/V1`)!) as {
    orderInfo: { maxWatchingDate: number }
  }
  expect(JSON.parse(answers.get('POST /licence/v1/auth/accountToken/widevine/M1001')!)).toMatchObject({
    keys: [{ status: 'usable' }],
    expires: film.orderInfo.maxWatchingDate,
  })
  const journal = await control.journal()
  expect(journal.map(({ method, address }) => `${method} ${address}`)).toEqual(
    transcript.map(([, line]) => line),
  )
  expect(journal.flatMap(({ remarks }) => remarks)).toEqual([])
})
