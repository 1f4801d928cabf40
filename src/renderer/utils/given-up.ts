/** Aborts a request, a wait or an action whose user has left or gone offline. Not to be reported as a failure. */
export class GivenUp extends Error {
  constructor() {
    super('Nobody waits for this any more')
  }
}

/** The promise's result, unless `signal` aborts before: then `onLate` gets it, and a later failure is ignored. */
export function whileWanted<Result>(
  signal: AbortSignal | undefined,
  promise: Promise<Result>,
  onLate?: (result: Result) => void,
): Promise<Result> {
  if (!signal) return promise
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
