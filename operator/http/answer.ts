/** What a service answers. The length is known before the first byte leaves, and nothing is compressed. */
export interface Answer {
  status: number
  headers: Record<string, string | string[]>
  body: Uint8Array
}

export function bytes(body: Uint8Array, contentType: string, headers: Answer['headers'] = {}): Answer {
  return { status: 200, headers: { 'Content-Type': contentType, ...headers }, body }
}

export function text(body: string, contentType: string, status = 200): Answer {
  return { ...bytes(Buffer.from(body), `${contentType}; charset=utf-8`), status }
}

export const json = (value: unknown, status = 200) => text(JSON.stringify(value), 'application/json', status)
export const html = (body: string, status = 200) => text(body, 'text/html', status)
export const xml = (body: string, status = 200) => text(body, 'text/xml', status)
export const nothing = (): Answer => ({ status: 204, headers: {}, body: new Uint8Array() })

/** Thrown by a service that refuses a request: the answer for the client and the reason for the journal. */
export class Refusal extends Error {
  constructor(
    readonly answer: Answer,
    reason: string,
  ) {
    super(reason)
  }
}

export function badRequest(reason: string): Refusal {
  return new Refusal(json({ message: reason }, 400), reason)
}
