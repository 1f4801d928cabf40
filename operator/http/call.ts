import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import { badRequest } from './answer'

/** A request as the services read it. */
export interface Call {
  method: string
  address: URL
  headers: IncomingHttpHeaders
  cookies: ReadonlyMap<string, string>
  body: Buffer
}

export async function readCall(request: IncomingMessage, base: string): Promise<Call> {
  return {
    method: request.method ?? 'GET',
    // Joined, not resolved: a path that begins with two slashes names no host.
    address: new URL(base + request.url),
    headers: request.headers,
    cookies: parseCookies(request.headers.cookie ?? ''),
    body: Buffer.concat(await request.toArray()),
  }
}

function parseCookies(header: string): Map<string, string> {
  return new Map(
    header.split(';').flatMap((pair): [string, string][] => {
      const equals = pair.indexOf('=')
      return equals < 1 ? [] : [[pair.slice(0, equals).trim(), pair.slice(equals + 1).trim()]]
    }),
  )
}

/** The body as a JSON object. */
export function jsonObject(call: Call): Record<string, unknown> {
  const value = jsonBody(call)
  if (typeof value !== 'object' || value === null || Array.isArray(value)) {
    throw badRequest('The body must be a JSON object')
  }
  return value as Record<string, unknown>
}

export function jsonBody(call: Call): unknown {
  if (!call.headers['content-type']?.startsWith('application/json')) {
    throw badRequest('The body must be sent as application/json')
  }
  try {
    return JSON.parse(call.body.toString())
  } catch {
    throw badRequest('The body is not JSON')
  }
}

/** Refuses the request unless its query holds exactly these values; a pattern in place of a text must match. */
export function expectQuery(call: Call, expected: Record<string, string | RegExp>): void {
  for (const [name, value] of Object.entries(expected)) {
    const given = call.address.searchParams.get(name) ?? ''
    if (typeof value === 'string' ? given !== value : !value.test(given)) {
      throw badRequest(`Parameter ${name} is "${given}"`)
    }
  }
}
