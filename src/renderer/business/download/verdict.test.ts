/*
 * Checks which verdict follows from an error, and which from the end of a running download. The
 * helpers build errors as the program meets them: platform answers go through `toPlatformError`, a
 * web page through `jsonOf`, and failures while creating or licensing sit as causes inside a
 * `DownloadError`. `verdictOn` therefore has to follow the chain of causes before it can judge.
 */
import { expect, test } from 'vitest'
import { LicenceFailure } from '@/lib/PersistentLicensePlugin'
import { EngineError } from '@/lib/errors'
import { jsonOf } from '@/renderer/business/http/HttpClient'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { toPlatformError } from '@/renderer/business/servicePlatform/vod/platform-errors'
import { disconnected } from '@/renderer/model/error/AuthenticationError'
import { DownloadError } from '@/renderer/model/error/DownloadError'
import { verdictOn, verdictOnEnd } from './verdict'

const answer = (status: number, data?: unknown) =>
  new HttpFailure('', 'https://platform/', { url: '', status, headers: {}, data })
const platform = (status: number, code?: number) => toPlatformError(answer(status, { code }))
/**
 * It carries no response, so the missing status counts as 503 and the verdict is `passing`.
 */
const silence = new HttpFailure('Network Error', 'https://platform/')
/**
 * `jsonOf` throws because the body is a text, and the catch turns that error into the value. It
 * has no response either, so it is judged like silence.
 */
const webPage = await Promise.resolve({ url: '', status: 200, headers: {}, data: '<html>' })
  .then(jsonOf)
  .catch((error: unknown) => error)
/**
 * The rows that use this differ in their cause alone, and so do their verdicts: the code 100
 * decides nothing by itself.
 */
const whileCreating = (cause: unknown) => new DownloadError({ code: 100 }, { cause })
/**
 * For 6007 the status decides: none or 503 gives `passing`, 401 gives `doubtful`. The other codes
 * are judged without it.
 */
const licence = (code: number, status?: number) =>
  new DownloadError({ code: 101 }, { cause: new LicenceFailure(new EngineError(code, '', { status })) })

// Plain records are judged by the codes found down their `details`. The manifest without a whole
// film gives 1 and 19, and 19 is enough for `refused`; the disk that was pulled out gives 1, 1 and
// `EACCES`, and a code that is a word means `passing`.
test.each([
  ['too many devices', platform(403, 2367), 'refused'],
  ['a right that has ended', platform(400, 2355), 'refused'],
  ['a title without a file', platform(500, 2349), 'refused'],
  ['a title that is gone', platform(404, 60), 'refused'],
  ['a full disk', new DownloadError({ code: 120 }), 'refused'],
  ['a manifest that the engine can’t read', whileCreating({ code: 19, msg: 'Could not load' }), 'refused'],
  ['a manifest that holds no whole film', { code: 1, msg: '', details: { code: 19, msg: '' } }, 'refused'],
  ['a title without a key', licence(6010), 'refused'],

  ['a country without the service', platform(403, 2308), 'abroad'],
  ['a session that has ended', disconnected(), 'ended'],

  ['a platform that fails', platform(500, 3), 'failing'],
  ['a platform that has no time', platform(503), 'passing'],
  ['a gateway that fails', platform(502), 'passing'],
  ['silence', silence, 'passing'],
  ['a web page in place of an answer', webPage, 'passing'],
  ['a media host that is silent', whileCreating(silence), 'passing'],
  ['a media host that fails', whileCreating(answer(500)), 'failing'],
  ['a silent licence server', licence(6007), 'passing'],
  ['a licence server that fails', licence(6007, 503), 'passing'],
  ['a folder that nobody chose', new DownloadError({ code: 118 }), 'passing'],
  [
    'a disk that was pulled out',
    { code: 1, msg: '', details: { code: 1, msg: '', details: { message: 'mkdir', code: 'EACCES' } } },
    'passing',
  ],

  ['a code that nobody knows', platform(403, 9999), 'doubtful'],
  ['a licence for a token that has expired', licence(6007, 401), 'doubtful'],
  ['a web page in place of a licence', licence(6008), 'doubtful'],
  ['a film that the media host lacks', whileCreating(answer(404)), 'doubtful'],
  ['an answer that names no film', new Error('Manifest URL not available'), 'doubtful'],
])('%s', (_, error, verdict) => {
  expect(verdictOn(error)).toBe(verdict)
})

// The full disk is decided before any status is looked at. A 404 would be `doubtful`, which
// becomes `withheld` here, and an end without a status counts as 503.
test.each([
  ['a full disk', { details: 'NO_SPACE_LEFT_ERROR' }, 'refused'],
  ['a fragment that its host does not have', { details: 'CHUNK_ERROR', httpStatus: 404 }, 'withheld'],
  ['a host that fails at a fragment', { details: 'CHUNK_ERROR', httpStatus: 500 }, 'failing'],
  ['a host that has no time', { details: 'CHUNK_ERROR', httpStatus: 503 }, 'passing'],
  ['a line that breaks', { details: 'CHUNK_ERROR' }, 'passing'],
  ['a host that is away', { details: 'net::ERR_CONNECTION_REFUSED' }, 'passing'],
])('a running download that ends with %s', (_, end, verdict) => {
  expect(verdictOnEnd(end)).toBe(verdict)
})
