import type { MediaPlayerClass } from 'dashjs'
import { EngineError } from '../errors'
import { keepDeclaredLanguages } from './languages'

const MANIFEST = 'MPD'
const TRIES = 3

/** dash.js keeps one such object for all tries of a request. */
interface RepeatedRequest {
  type: string
  retryAttempts: number
}

/**
 * Calls `warn` when a failed request is made again, and `fail` when it has failed for good. A fragment that only takes
 * too long is asked for again and again: it may still be on its way to the disk.
 */
export function watchRequests(
  player: MediaPlayerClass,
  notify: { warn: (error: EngineError) => void; fail: (error: EngineError) => void },
): void {
  const started = new WeakMap<RepeatedRequest, number>()
  const failures = new WeakMap<RepeatedRequest, { error: EngineError; count: number }>()

  player.addRequestInterceptor(async (request) => {
    const repeated = requestOf(request)
    const failure = failures.get(repeated)
    // An aborted request leaves a failure behind too, but is not made again.
    if (failure && repeated.retryAttempts > 0) {
      if (failure.count >= TRIES) notify.fail(failure.error)
      else notify.warn(failure.error)
    }
    started.set(repeated, performance.now())
    return request
  })

  player.addResponseInterceptor(async (response) => {
    const { request, status = 0 } = response
    const repeated = requestOf(request)
    if (status < 200 || status > 299) {
      const isSlow =
        status === 0 && !!request.timeout && performance.now() - started.get(repeated)! >= request.timeout
      const isWaitedFor = isSlow && repeated.type !== MANIFEST
      const count = (failures.get(repeated)?.count ?? 0) + (isWaitedFor ? 0 : 1)
      failures.set(repeated, { error: toError(repeated.type, request.url, status, isSlow), count })
    } else if (repeated.type === MANIFEST && typeof response.data === 'string') {
      response.data = keepDeclaredLanguages(response.data)
    }
    return response
  })
}

const requestOf = (request: { customData?: unknown }) =>
  (request.customData as { request: RepeatedRequest }).request

function toError(requestType: string, uri: string, status: number, isSlow: boolean): EngineError {
  const data = { type: requestType === MANIFEST ? 'MANIFEST' : 'CONTENT', uri } as const
  if (status)
    return new EngineError(1001, `${uri} is answered with the HTTP status ${status}`, { ...data, status })
  return isSlow
    ? new EngineError(1003, `${uri} is not answered in time`, data)
    : new EngineError(1002, `${uri} is not answered`, data)
}
