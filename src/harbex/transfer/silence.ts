import type { Dispatcher } from 'undici'
import { NetworkFailure } from './NetworkFailure'

/** How many times longer a single request may wait while its host is there. */
export const PATIENCE = 6

/**
 * Ends requests with `ETIMEDOUT` when their host has gone silent. On a poor line that many fragments share, one of them
 * can wait long for its turn; as long as the host sends anything at all, the line is there. A request's time-outs are
 * `PATIENCE` times the silence that it bears. That long a host that was heard before may also take to begin its answer:
 * a train has left most tunnels by then.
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
      // Whoever reads slowly is not kept waiting.
      if (controller.paused) hear()
      const left = silence - (performance.now() - Math.max(asked, lastHeard.get(host) ?? 0))
      if (left > 0) timer = setTimeout(() => watch(controller), left)
      else controller.abort(new NetworkFailure('ETIMEDOUT'))
    }

    return dispatch(options, {
      onRequestStart(controller, context) {
        // Again for each step of a redirection.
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
