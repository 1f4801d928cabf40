import type { Dispatcher } from 'undici'
import { NetworkFailure } from './NetworkFailure'

/** How many times longer a request may wait while its host still answers others. */
export const PATIENCE = 6

/**
 * Ends requests with `ETIMEDOUT` when their host has gone silent. On a poor line that many fragments share, one of them
 * can wait long for its turn, so anything that the host sends to any of them counts. The permitted silence is the
 * request's time-out divided by `PATIENCE`. Only to begin its answer, a host that has sent something before may take
 * the whole time-out: a train has left most tunnels by then.
 */
export function endAtSilence(): Dispatcher.DispatcherComposeInterceptor {
  const lastHeard = new Map<string, number>()

  return (dispatch) => (options, handler) => {
    const silence = (options.headersTimeout ?? 0) / PATIENCE
    if (silence === 0) return dispatch(options, handler)
    const host = String(options.origin)
    const hear = () => lastHeard.set(host, performance.now())
    let asked = 0
    let timer: NodeJS.Timeout | undefined

    function watch(controller: Dispatcher.DispatchController): void {
      // While the reader holds the body back, the host can't send: that is no silence.
      if (controller.paused) hear()
      const left = silence - (performance.now() - Math.max(asked, lastHeard.get(host) ?? 0))
      if (left > 0) timer = setTimeout(() => watch(controller), left)
      else controller.abort(new NetworkFailure('ETIMEDOUT'))
    }

    return dispatch(options, {
      onRequestStart(controller, context) {
        // undici can start a request again on a new connection.
        clearTimeout(timer)
        asked = performance.now()
        if (!lastHeard.has(host)) watch(controller)
        handler.onRequestStart?.(controller, context)
      },
      onResponseStart(controller, status, headers, statusText) {
        hear()
        clearTimeout(timer)
        watch(controller)
        handler.onResponseStart?.(controller, status, headers, statusText)
      },
      onResponseData(controller, block) {
        hear()
        handler.onResponseData?.(controller, block)
      },
      onResponseEnd(controller, trailers) {
        clearTimeout(timer)
        handler.onResponseEnd?.(controller, trailers)
      },
      onResponseError(controller, error) {
        clearTimeout(timer)
        handler.onResponseError?.(controller, error)
      },
    })
  }
}
