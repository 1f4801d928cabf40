import type { Dispatcher } from 'undici'

/** Milliseconds after which a way that did not connect gets another chance. */
const PAUSE = 5 * 60_000

/** Sends requests by the first way that leads to a connection, and the next ones by the same. */
export function firstThatConnects(ways: Dispatcher.Dispatch[]): Dispatcher.Dispatch {
  let first = 0

  const sendBy =
    (place: number): Dispatcher.Dispatch =>
    (options, handler) => {
      const way = ways[place] as Dispatcher.Dispatch
      if (place === ways.length - 1) return way(options, handler)
      let isConnected = false
      return way(options, {
        onRequestStart(controller, context) {
          isConnected = true
          handler.onRequestStart?.(controller, context)
        },
        onResponseStart: (...answer) => handler.onResponseStart?.(...answer),
        onResponseData: (...data) => handler.onResponseData?.(...data),
        onResponseEnd: (...end) => handler.onResponseEnd?.(...end),
        onResponseError(controller, error) {
          if (isConnected) return handler.onResponseError?.(controller, error)
          if (first === place) {
            first++
            setTimeout(() => (first = 0), PAUSE).unref()
          }
          sendBy(place + 1)(options, handler)
        },
      })
    }

  return (options, handler) => sendBy(first)(options, handler)
}
