/** What the platform's refusals mean to the application. */
import type { HttpFailure, HttpResponse } from '@/renderer/business/http/HttpFailure'
import { disconnected } from '@/renderer/model/error/AuthenticationError'
import { DownloadError, DownloadErrorType } from '@/renderer/model/error/DownloadError'
import { TvInitError } from '@/renderer/model/error/TvInitError'
import { VodError, VodErrorType } from '@/renderer/model/error/VodError'
import { log } from '@/renderer/utils/log'
import { refusalOf, type PlatformRefusal } from '../platform-refusal'

type ToError = (response: HttpResponse, refusal: PlatformRefusal) => Error

const download =
  (code: DownloadErrorType, prefix = 'Failed to create download: '): ToError =>
  (response, refusal) =>
    new DownloadError({ ...detailsOf(response, refusal, prefix), code })

const vod =
  (code: VodErrorType, prefix = ''): ToError =>
  (response, refusal) =>
    new VodError({ ...detailsOf(response, refusal, prefix), code })

/** A failure that any request can meet, with the platform's own code. */
const common: ToError = (response, { code, message = 'unknown VYK error' }) =>
  new VodError({ response, message, httpStatus: response.status, code: code ?? '', apiCode: code })

const tokenExpired: ToError = (_response, { code, message }) => new TvInitError({ code, message })

const notAuthenticated: ToError = () => {
  log.error('Cadmo - user is not authenticated anymore')
  return disconnected()
}

/** By HTTP status, then by the platform's code; `other` holds for any other code and for none. */
const refusals: { [status: number]: { [code: number]: ToError; other: ToError } } = {
  400: {
    2301: common,
    2304: common,
    2305: common,
    2344: download(DownloadErrorType.DOWNLOAD_VYK_ARTICLE_NOT_SUPPORTED_BY_TERMINAL),
    2355: download(DownloadErrorType.DOWNLOAD_VYK_INVALID_TICKET),
    2356: download(DownloadErrorType.DOWNLOAD_VYK_TICKET_NOT_ACTIVATED),
    other: vod(VodErrorType.INTERNAL_ERROR),
  },
  401: { 42: tokenExpired, other: notAuthenticated },
  403: {
    2308: vod(VodErrorType.GEOBLOCKING_ERROR, 'Geoblocking error: '),
    /** The user connects through a virtual private network. */
    2309: vod(VodErrorType.GEOBLOCKING_ERROR, 'Geoblocking error: '),
    2332: vod(VodErrorType.NOT_SUPPORTED_USER),
    2336: download(DownloadErrorType.DOWNLOAD_VYK_MAX_SIMULTANEOUS_VIEW_REACHED_ERROR),
    2337: vod(VodErrorType.USER_NOT_FOUND),
    2364: download(DownloadErrorType.DOWNLOAD_VYK_NO_PERMANENT_DOWNLOAD_FOR_RENT, ''),
    2366: download(DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_UNREGISTRATION_ERROR),
    2367: download(DownloadErrorType.DOWNLOAD_VYK_MAX_TERMINAL_ERROR),
    other: vod(VodErrorType.INTERNAL_ERROR),
  },
  404: { 60: vod(VodErrorType.RESOURCE_NOT_FOUND), other: common },
  405: { other: common },
  406: { other: common },
  415: { other: common },
  500: {
    1: common,
    2302: common,
    2335: vod(VodErrorType.CLOSE_PLAY_SESSION),
    2349: download(DownloadErrorType.DOWNLOAD_VYK_NO_MATCHING_MEDIA_FILE),
    2357: download(DownloadErrorType.DOWNLOAD_VYK_VIDEO_NOT_PLAYABLE_ON_DEVICE),
    other: vod(VodErrorType.INTERNAL_ERROR),
  },
  503: { other: common },
}

/** The application's error for a failed answer; the failure itself when the table lacks its status. */
export function toPlatformError(failure: HttpFailure): Error {
  const { response } = failure
  const row = response && refusals[response.status]
  if (!row) return failure
  const refusal = refusalOf(response.data)
  // Only a number is a code: a text such as "constructor" would find what every object inherits.
  const toError = (typeof refusal.code === 'number' && row[refusal.code]) || row.other
  return toError(response, refusal)
}

function detailsOf(response: HttpResponse, { code, message = '' }: PlatformRefusal, prefix: string) {
  return { response, message: prefix + message, apiCode: code }
}
