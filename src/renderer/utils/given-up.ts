/** Why a request, a wait or an action ends: its user has left, or has gone offline. It is no failure to tell of. */
export class GivenUp extends Error {
  constructor() {
    super('Nobody waits for this any more')
  }
}

/** What the promise gives, for as long as it is wanted. A result that comes later goes to `onLate`, a failure nowhere. */
export function whileWanted<Result>(
  signal: AbortSignal,
  promise: Promise<Result>,
  onLate?: (result: Result) => void,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(signal.reason as Error)
    if (signal.aborted) giveUp()
    else signal.addEventListener('abort', giveUp)
    promise
      .then((result) => (signal.aborted ? onLate?.(result) : resolve(result)), reject)
      .catch(() => undefined)
      .finally(() => signal.removeEventListener('abort', giveUp))
  })
}
