/** The engine's HTTP client: kept connections, streamed bodies, and failures under the names that transfers know. */
import { setTimeout as wait } from 'node:timers/promises'
import { Agent, interceptors, type Dispatcher } from 'undici'
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { NetworkFailure } from './NetworkFailure'
import { endAtSilence, PATIENCE } from './silence'

const MAX_REDIRECTS = 10
/** Milliseconds. */
const CONNECT_TIMEOUT = 10_000
/** Of these, what each address of a host gets before the next one is tried. By itself Node.js gives it 250 ms. */
const ADDRESS_TIMEOUT = 3000

/** Failures of connecting that another try would not mend. */
const finalCodes: Record<string, string> = {
  ECONNREFUSED: 'net::ERR_CONNECTION_REFUSED',
  ERR_INVALID_URL: 'net::ERR_INVALID_URL',
  UND_ERR_INVALID_ARG: 'net::ERR_INVALID_URL',
}

const passingCodes: Record<string, string> = {
  EAI_AGAIN: 'ENOTFOUND',
  UND_ERR_BODY_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_CONNECT_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_HEADERS_TIMEOUT: 'ETIMEDOUT',
  UND_ERR_SOCKET: 'ECONNRESET',
  EPIPE: 'ECONNRESET',
}

/** No way leads to the host: the request never left. */
const lostCodes = [
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'ENETDOWN',
  'ENETUNREACH',
  'ENOTFOUND',
  'ETIMEDOUT',
  'UND_ERR_CONNECT_TIMEOUT',
]

export function createHttpClient(): HttpClient {
  const dispatcher = new Agent({
    connect: { timeout: CONNECT_TIMEOUT, autoSelectFamilyAttemptTimeout: ADDRESS_TIMEOUT },
  }).compose(interceptors.redirect({ maxRedirections: MAX_REDIRECTS }), nameFailures, endAtSilence())

  async function send(
    address: string,
    { method = 'GET', headers = {}, timeout, signal }: HttpRequest,
  ): Promise<HttpAnswer> {
    const { origin, pathname, search } = parse(address)
    const {
      statusCode,
      statusText,
      headers: received,
      body,
    } = await dispatcher.request({
      origin,
      path: pathname + search,
      method,
      headers,
      signal: signal ?? null,
      ...(timeout !== undefined && { headersTimeout: timeout * PATIENCE, bodyTimeout: timeout * PATIENCE }),
    })
    // A body that is dropped unread calls that an error, and unheard it would end the process.
    body.on('error', () => undefined)
    if (statusCode >= 300 && statusCode < 400 && received['location']) {
      body.destroy()
      throw new NetworkFailure('net::ERR_TOO_MANY_REDIRECTS')
    }
    return { status: statusCode, statusText, headers: received, body }
  }

  /** A kept connection may have been closed by the other side just before it was used again. */
  async function sendOnceMore(address: string, options: HttpRequest): Promise<HttpAnswer> {
    try {
      return await send(address, options)
    } catch (failure) {
      if (!(failure instanceof NetworkFailure) || failure.code !== 'ECONNRESET') throw failure
      return await send(address, options)
    }
  }

  const reached = new Set<string>()

  return {
    async request(address, options = {}) {
      const { timeout = 0, outage = 0, signal } = options
      const { origin } = parse(address)
      const end = performance.now() + outage
      for (;;) {
        try {
          const answer = await sendOnceMore(address, options)
          reached.add(origin)
          return answer
        } catch (failure) {
          if (!isLost(failure) || !reached.has(origin) || performance.now() > end) throw failure
          await wait(timeout, undefined, { signal })
        }
      }
    },
  }
}

function isLost(failure: unknown): boolean {
  const cause = failure instanceof NetworkFailure ? failure.cause : undefined
  return cause instanceof Error && 'code' in cause && lostCodes.includes(String(cause.code))
}

function parse(address: string): URL {
  try {
    return new URL(address)
  } catch (failure) {
    throw new NetworkFailure('net::ERR_INVALID_URL', failure)
  }
}

const nameFailures: Dispatcher.DispatcherComposeInterceptor = (dispatch) => (options, handler) => {
  let answered = false
  return dispatch(options, {
    onRequestStart: (controller, context) => handler.onRequestStart?.(controller, context),
    onResponseStart(controller, status, headers, statusText) {
      answered = true
      handler.onResponseStart?.(controller, status, headers, statusText)
    },
    onResponseData: (controller, block) => handler.onResponseData?.(controller, block),
    onResponseEnd: (controller, trailers) => handler.onResponseEnd?.(controller, trailers),
    onResponseError: (controller, error) =>
      handler.onResponseError?.(controller, toNetworkFailure(error, answered)),
  })
}

function toNetworkFailure(error: Error & { code?: unknown }, answered: boolean): Error {
  if (error.name === 'AbortError' || error instanceof NetworkFailure) return error
  const code = typeof error.code === 'string' ? error.code : 'ECONNRESET'
  if (!answered) {
    const final = finalCodes[code]
    if (final) return new NetworkFailure(final, error)
    if (/CERT|TLS|SSL/.test(code)) return new NetworkFailure('net::ERR_CERT_INVALID', error)
  }
  return new NetworkFailure(passingCodes[code] ?? code, error)
}
