/**
 * The window's one HTTP client. An interceptor sees the answers to all of its requests, so that failures of one
 * service can be understood in one place.
 */
import { decodeText } from '@/harbex/decode-text'
import { whileWanted } from '@/renderer/utils/given-up'
import { nextTurn } from '@/renderer/utils/turns'
import { HttpFailure, type HttpResponse } from './HttpFailure'

/** In bytes. While a longer answer is decoded and parsed, the page gets a turn between the steps. */
const LONG = 500_000

/** In milliseconds. A request that nobody answers must not keep for ever what waits for it. */
const TIME_LIMIT = 30_000

export interface HttpRequest {
  method?: 'GET' | 'POST' | 'DELETE'
  url: string
  headers?: Record<string, string>
  /** A text goes as a form, anything else as JSON. */
  body?: string | object
  /** Sends the cookies that the browsing session holds for the address, and takes those of the answer. */
  withCredentials?: boolean
  /** JSON by default; a body that is no JSON stays a text. */
  responseType?: 'json' | 'text' | 'bytes'
  /** A redirect ends the request in place of being followed. */
  stopAtRedirect?: boolean
  /**
   * Milliseconds that the request waits for the answer, and for each further piece of it: a long one may take its time on
   * a slow line. By default `TIME_LIMIT`.
   */
  timeLimit?: number
  /** A message tells the user when it fails. What he has not asked for fails silently. */
  isAskedFor?: boolean
  /** Ends the request, which then fails with the signal's reason and with nothing else. */
  signal?: AbortSignal
  /**
   * Gets a good answer that `send` does not give: one that arrives after `signal` or `timeLimit`, or that an interceptor
   * has turned into a failure. With `onLate` the request itself is not cancelled.
   */
  onLate?(response: HttpResponse): void
}

export interface ResponseInterceptor {
  /** Throws to turn a successful answer into a failure. */
  onResponse(response: HttpResponse): void
  /** The error with which the request fails, or `failure` itself. */
  onFailure(failure: HttpFailure, request: HttpRequest): Error
}

export class HttpClient {
  private interceptors: readonly ResponseInterceptor[] = []

  /** Gives the function that removes the interceptor. */
  intercept(interceptor: ResponseInterceptor): () => void {
    this.interceptors = [...this.interceptors, interceptor]
    return () => (this.interceptors = this.interceptors.filter((each) => each !== interceptor))
  }

  /** Resolves with an answer of a status from 200 to 299. */
  async send(request: HttpRequest): Promise<HttpResponse> {
    const { signal, timeLimit = TIME_LIMIT, onLate } = request
    signal?.throwIfAborted()
    const limit = timeLimitOf(timeLimit)
    const end = signal ? AbortSignal.any([signal, limit.signal]) : limit.signal
    try {
      const answer = exchange(request, limit.reset, onLate ? undefined : end)
      const response = await whileWanted(end, answer, onLate)
      this.check(response, onLate)
      return response
    } catch (error) {
      const isTooLate = error instanceof DOMException && error.name === 'TimeoutError'
      let outcome = isTooLate ? withoutAnswer(request.url, error) : error
      for (const { onFailure } of this.interceptors) {
        if (outcome instanceof HttpFailure) outcome = onFailure(outcome, request)
      }
      throw outcome
    } finally {
      limit.stop()
    }
  }

  private check(response: HttpResponse, onLate: HttpRequest['onLate']): void {
    try {
      for (const { onResponse } of this.interceptors) onResponse(response)
    } catch (failure) {
      Promise.resolve(response)
        .then(onLate)
        .catch(() => undefined)
      throw failure
    }
  }
}

export const http = new HttpClient()

/**
 * The answer's JSON; nothing when it has no body. Anything else, such as a proxy's web page, is not from the service: then
 * that has not answered.
 */
export function jsonOf<Answer extends object>({ url, data }: HttpResponse): Answer | undefined {
  if (data !== undefined && typeof data !== 'object') throw new HttpFailure('The answer is no JSON', url)
  return (data as Answer | null) ?? undefined
}

/** `signal` aborts once `reset` has not been called for so many milliseconds. */
function timeLimitOf(milliseconds: number) {
  const life = new AbortController()
  const begin = () => setTimeout(() => life.abort(new DOMException('', 'TimeoutError')), milliseconds)
  let timer = begin()
  const stop = () => clearTimeout(timer)
  const reset = () => {
    stop()
    timer = begin()
  }
  return { signal: life.signal, reset, stop }
}

async function exchange(
  request: HttpRequest,
  onPiece: () => void,
  signal?: AbortSignal,
): Promise<HttpResponse> {
  const { method, url, body, withCredentials, responseType, stopAtRedirect } = request
  const contentType = typeof body === 'string' ? 'application/x-www-form-urlencoded' : 'application/json'
  let answer: Response
  let data: unknown
  try {
    answer = await fetch(url, {
      method: method ?? 'GET',
      headers: { ...(body !== undefined && { 'Content-Type': contentType }), ...request.headers },
      body: typeof body === 'object' ? JSON.stringify(body) : body,
      credentials: withCredentials ? 'include' : 'omit',
      // The browser may cache images only: other answers hold tokens and the user's titles.
      cache: responseType === 'bytes' ? 'default' : 'no-store',
      redirect: stopAtRedirect ? 'manual' : 'follow',
      signal,
    })
    data = await bodyOf(inPieces(answer, onPiece), responseType)
  } catch (cause) {
    throw withoutAnswer(url, cause)
  }
  const response = { url, status: answer.status, headers: Object.fromEntries(answer.headers), data }
  // Of a redirect that is not followed, the browser shows nothing but this type.
  if (answer.ok || answer.type === 'opaqueredirect') return response
  throw new HttpFailure(`Request failed with status ${answer.status}`, url, response)
}

function withoutAnswer(url: string, cause: unknown): HttpFailure {
  return new HttpFailure('Network Error', url, undefined, { cause })
}

/** The body alone, which tells of each piece that arrives. */
function inPieces({ body }: Response, onPiece: () => void): Response {
  const pieces = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
    transform(piece, stream) {
      onPiece()
      stream.enqueue(piece)
    },
  })
  return new Response(body?.pipeThrough(pieces))
}

async function bodyOf(answer: Response, type: HttpRequest['responseType']): Promise<unknown> {
  if (type === 'bytes') return new Uint8Array(await answer.arrayBuffer())
  if (type === 'text') return decodeText(new Uint8Array(await answer.arrayBuffer()))
  const bytes = await answer.arrayBuffer()
  const turn = bytes.byteLength > LONG ? nextTurn : () => undefined
  await turn()
  const text = new TextDecoder().decode(bytes)
  if (text === '') return undefined
  await turn()
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
