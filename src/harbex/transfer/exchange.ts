/*
 * Turns one undici dispatch into a promise of an answer whose body is still coming in. `exchange`
 * hands an `Exchange` to the route's dispatch; the first status from 200 up settles the promise,
 * and later blocks go into its `ReceivedBody`. An error before that rejects the promise, while a
 * later one ends the body and so reaches its reader.
 */
import type { Dispatcher } from 'undici'
import type { HttpAnswer } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { ReceivedBody } from './ReceivedBody'

/** Failures of connecting that another try would not mend. */
const finalCodes: Record<string, string> = {
  ECONNREFUSED: 'net::ERR_CONNECTION_REFUSED',
  UND_ERR_INVALID_ARG: 'net::ERR_INVALID_URL',
}

/**
 * Folds codes into the few that callers test: `ECONNRESET` makes the client send once more,
 * `ETIMEDOUT` and `ENOTFOUND` count as time-outs in `attempt`.
 */
const passingCodes: Record<string, string> = {
  EAI_AGAIN: 'ENOTFOUND',
  UND_ERR_BODY_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_CONNECT_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_HEADERS_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_SOCKET: 'ECONNRESET',
  EPIPE: 'ECONNRESET',
}

/** Sends one request, once the way to its host is known. Resolves as soon as its answer begins. */
export function exchange(
  route: Promise<Dispatcher.Dispatch>,
  request: Dispatcher.DispatchOptions,
  signal?: AbortSignal,
): Promise<HttpAnswer> {
  return new Promise((resolve, reject) => {
    // Thrown inside the executor, this rejects the promise before anything is dispatched.
    signal?.throwIfAborted()
    const handler = new Exchange(resolve, reject, signal)
    void route.then((dispatch) => dispatch(request, handler))
  })
}

class Exchange implements Dispatcher.DispatchHandler {
  private controller: Dispatcher.DispatchController | undefined
  private body: ReceivedBody | undefined

  constructor(
    private readonly resolve: (answer: HttpAnswer) => void,
    private readonly reject: (reason: Error) => void,
    private readonly signal: AbortSignal | undefined,
  ) {
    signal?.addEventListener('abort', this.abort)
  }

  onRequestStart(controller: Dispatcher.DispatchController): void {
    this.controller = controller
    // The signal may have fired while the route was still sought, when there was no controller to
    // abort.
    if (this.signal?.aborted) this.abort()
  }

  onResponseStart(
    controller: Dispatcher.DispatchController,
    status: number,
    headers: HttpAnswer['headers'],
    statusText = '',
  ): void {
    // A 1xx status only announces the answer.
    if (status < 200) return
    this.body = new ReceivedBody(controller)
    this.resolve({ status, statusText, headers, body: this.body })
  }

  onResponseData(_controller: Dispatcher.DispatchController, block: Buffer): void {
    this.body?.add(block)
  }

  onResponseEnd(): void {
    this.signal?.removeEventListener('abort', this.abort)
    this.body?.end()
  }

  onResponseError(_controller: Dispatcher.DispatchController, error: Error): void {
    this.signal?.removeEventListener('abort', this.abort)
    // After an abort the error stays as it is, so that no caller takes it for a failure of the
    // network and tries again.
    const failure = this.signal?.aborted ? error : toNetworkFailure(error, this.body !== undefined)
    this.reject(failure)
    // Once the answer has begun, the rejection above has no effect, and only the body can pass the
    // failure on.
    this.body?.end(failure)
  }

  /** Rejects at once: undici can't abort a request before it has a connection, which can take long. */
  private readonly abort = (): void => {
    const reason = this.signal?.reason as Error
    this.reject(reason)
    this.controller?.abort(reason)
  }
}

/**
 * `ECONNREFUSED` becomes final only before an answer; afterwards it keeps its code. The original
 * error goes along because `isLost` reads the code of the cause.
 */
function toNetworkFailure(error: Error & { code?: unknown }, answered: boolean): Error {
  if (error instanceof NetworkFailure) return error
  const code = typeof error.code === 'string' ? error.code : 'ECONNRESET'
  if (!answered) {
    const final = finalCodes[code]
    if (final) return new NetworkFailure(final, error)
    if (/CERT|TLS|SSL/.test(code)) return new NetworkFailure('net::ERR_CERT_INVALID', error)
  }
  return new NetworkFailure(passingCodes[code] ?? code, error)
}
