/** The engine's HTTP client: kept connections, redirections, and patience with a line that is gone for a while. */
import { setTimeout as wait } from 'node:timers/promises'
import type { SecureContext } from 'node:tls'
import type { HttpAnswer, HttpClient, HttpRequest } from '../platform'
import { exchange } from './exchange'
import { NetworkFailure } from './NetworkFailure'
import { Routes, type ResolveProxy } from './Routes'
import { endAtSilence, PATIENCE } from './silence'
import { unpacked } from './unpacked'

const MAX_REDIRECTS = 10
/** Bytes of a redirection's body that are read to keep its connection. For a longer body a new one costs less. */
const REDIRECTION_SIZE = 64 * 1024

/** Failures in which the request never reached the host. */
const lostCodes = [
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'ENETDOWN',
  'ENETUNREACH',
  'ENOTFOUND',
  'ETIMEDOUT',
  'UND_ERR_CONNECT_TIMEOUT',
]

/** Servers must be known to the system's authorities, or to `trust` when it is given. */
export function createHttpClient(
  resolveProxy: ResolveProxy = async () => 'DIRECT',
  trust?: SecureContext,
): HttpClient {
  const routes = new Routes(resolveProxy, endAtSilence(), trust)

  async function send(address: URL, options: HttpRequest): Promise<HttpAnswer> {
    const { method = 'GET', headers = {}, timeout, isSecure, signal } = options
    const limit = timeout === undefined ? undefined : timeout * PATIENCE
    let target = address
    for (let steps = 0; steps <= MAX_REDIRECTS; steps++) {
      const { origin, pathname, search, protocol } = target
      if (isSecure && protocol !== 'https:') throw new NetworkFailure('net::ERR_INSECURE_RESPONSE')
      const request = {
        origin,
        path: pathname + search,
        method,
        headers,
        headersTimeout: limit,
        bodyTimeout: limit,
      }
      const route = routes.to(origin)
      const answer = await exchange(route, request, signal).catch((failure: unknown) => {
        if (failure instanceof NetworkFailure) routes.forget(origin, route)
        throw failure
      })
      const next = redirectionOf(answer, target)
      if (!next) return unpacked(answer)
      await answer.body.read(REDIRECTION_SIZE)
      answer.body.drop()
      if (next.href === target.href) break
      target = next
    }
    // Not a final failure: the host may soon stop sending requests in circles.
    throw new NetworkFailure('ERR_TOO_MANY_REDIRECTS')
  }

  /** Tries twice, because the host may close a kept connection just before it is used again. */
  async function sendOnceMore(address: URL, options: HttpRequest): Promise<HttpAnswer> {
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
      const target = parse(address)
      const end = performance.now() + outage
      for (;;) {
        try {
          const answer = await sendOnceMore(target, options)
          reached.add(target.origin)
          return answer
        } catch (failure) {
          if (!isLost(failure) || !reached.has(target.origin) || performance.now() > end) throw failure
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

function redirectionOf({ status, headers }: HttpAnswer, from: URL): URL | undefined {
  const { location } = headers
  if (status < 300 || status >= 400 || typeof location !== 'string') return undefined
  const next = URL.canParse(location, from.href) ? new URL(location, from) : undefined
  if (!next?.protocol.startsWith('http')) throw new NetworkFailure('ERR_INVALID_REDIRECT')
  return next
}

function parse(address: string): URL {
  try {
    return new URL(address)
  } catch (failure) {
    throw new NetworkFailure('net::ERR_INVALID_URL', failure)
  }
}
