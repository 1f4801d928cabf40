import type { MediaPlayerClass } from 'dashjs'
import { EngineError } from '../errors'
import { RETRY_INTERVAL } from './configuration'
import { keepDeclaredLanguages } from './languages'

const MANIFEST = 'MPD'
export const SUBTITLES = 'text'

/** Milliseconds for which a manifest is refused until it is given up. It is asked for again every half second. */
const MANIFEST_PATIENCE = 1250
/** The same for a fragment, while the picture waits for it: a short loss of network ends sooner. */
const FRAGMENT_PATIENCE = 10_000
/** Who pauses a film short of a gap can leave it so for a night: the log needs no line for each try. */
const LOGGED_TRIES = 20
/** Milliseconds. A seek can bring a paused film so near to the fragment that the picture then waits for the next try. */
const PAUSED_RETRY_INTERVAL = 5000

/** dash.js keeps one such object for all tries of a request. */
interface RepeatedRequest {
  type: string
  mediaType: string | null
  /** Seconds; no numbers when it is not a stretch of the film. */
  startTime: number
  duration: number
  retryAttempts: number
}

/**
 * Calls `warn` when a failed request is made again, and `fail` when it has failed for good. Fragments are asked for long
 * before their time: a missing one ends the film only when the picture has come to it and has waited there. One that
 * only takes too long is asked for again and again: it may still be on its way to the disk.
 */
export function watchRequests(
  player: MediaPlayerClass,
  video: HTMLVideoElement,
  notify: { warn: (error: EngineError) => void; fail: (error: EngineError) => void },
): void {
  const started = new WeakMap<RepeatedRequest, number>()
  /** `since` is when the failures began that keep the picture waiting. */
  const failures = new WeakMap<RepeatedRequest, { error: EngineError; since: number }>()

  const isNeededNow = ({ type, mediaType }: RepeatedRequest) =>
    type === MANIFEST || (mediaType !== SUBTITLES && video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA)

  player.addRequestInterceptor(async (request) => {
    const repeated = requestOf(request)
    const { type, retryAttempts } = repeated
    const failure = failures.get(repeated)
    // An aborted request leaves a failure behind too, but is not made again.
    if (failure && retryAttempts > 0) {
      const patience = type === MANIFEST ? MANIFEST_PATIENCE : FRAGMENT_PATIENCE
      if (performance.now() - failure.since >= patience) notify.fail(failure.error)
      else if (retryAttempts <= LOGGED_TRIES) notify.warn(failure.error)
    }
    started.set(repeated, performance.now())
    return request
  })

  player.addResponseInterceptor(async (response) => {
    const { request, status = 0 } = response
    const repeated = requestOf(request)
    const { type, mediaType, startTime, duration } = repeated
    if (status < 200 || status > 299) {
      const isSlow =
        status === 0 && !!request.timeout && performance.now() - started.get(repeated)! >= request.timeout
      const isOnItsWay = isSlow && type !== MANIFEST
      const isWaitedFor = isNeededNow(repeated) && !isOnItsWay
      const since = isWaitedFor
        ? Math.min(failures.get(repeated)?.since ?? Infinity, performance.now())
        : Infinity
      failures.set(repeated, { error: toError(type, request.url, status, isSlow), since })
      // A pause can last a night: then it is early enough to ask again on half the picture's way to the fragment.
      const isEarly = video.paused && !isSlow && !isNeededNow(repeated)
      const way = isEarly ? (startTime - video.currentTime) * 1000 : 0
      const interval = Math.min(Math.max(RETRY_INTERVAL, way / 2 || 0), PAUSED_RETRY_INTERVAL)
      player.updateSettings({ streaming: { retryIntervals: { MediaSegment: interval } } })
      // dash.js asks for no later subtitles before it has these, whose time is over.
      if (mediaType === SUBTITLES && video.currentTime > startTime + duration) {
        Object.assign(response, { status: 200, data: new ArrayBuffer(0) })
      }
    } else if (type === MANIFEST && typeof response.data === 'string') {
      response.data = keepDeclaredLanguages(response.data)
    }
    return response
  })
}

export const requestOf = (request: { customData?: unknown }) =>
  (request.customData as { request: RepeatedRequest }).request

function toError(requestType: string, uri: string, status: number, isSlow: boolean): EngineError {
  const data = { type: requestType === MANIFEST ? 'MANIFEST' : 'CONTENT', uri } as const
  if (status)
    return new EngineError(1001, `${uri} is answered with the HTTP status ${status}`, { ...data, status })
  return isSlow
    ? new EngineError(1003, `${uri} is not answered in time`, data)
    : new EngineError(1002, `${uri} is not answered`, data)
}
