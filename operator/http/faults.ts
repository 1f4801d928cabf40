import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import type { Answer } from './answer'
import { html, json } from './answer'
import type { Call } from './call'

/** What a fault does to an answer. */
export type Outcome =
  /** Another answer; without `code` its body names none. */
  | { type: 'refuse'; status: number; code?: number; message?: string; headers?: Record<string, string> }
  /** A web page, as a proxy or a public network puts one in the place of any answer. */
  | { type: 'page'; status?: number }
  /** To the same address unless told otherwise. */
  | { type: 'redirect'; to?: string }
  /** The connection closes without an answer. */
  | { type: 'drop' }
  /** The connection closes after so many bytes of the body, by default half of them. */
  | { type: 'cut'; after?: number }
  /** One bit of the body is changed. */
  | { type: 'forge' }
  /** The answer gives this length in place of its own, or none. */
  | { type: 'length'; value: number | null }

export interface Fault {
  /** Part of the path and query of the requests that it meets. */
  address: string
  method?: string
  /** The number of requests that it meets. Without a number it meets all until it is removed. */
  times?: number
  /** Milliseconds before the answer. */
  delay?: number
  outcome?: Outcome
}

export class Faults {
  #list: Fault[] = []
  readonly #held = new Set<AbortController>()

  get list(): readonly Fault[] {
    return this.#list
  }

  add(fault: Fault): void {
    this.#list.push({ ...fault })
  }

  /** Removes all faults. Answers that one of them holds back leave at once. */
  clear(): void {
    this.#list = []
    for (const held of this.#held) held.abort()
  }

  /** Resolves after so many milliseconds, or when the faults end. */
  async hold(delay: number): Promise<void> {
    const held = new AbortController()
    this.#held.add(held)
    await wait(delay, undefined, held).catch(() => undefined)
    this.#held.delete(held)
  }

  /** The first fault that fits this request. The request counts towards the fault's `times`. */
  meet(call: Call): Fault | undefined {
    const address = call.address.pathname + call.address.search
    const fault = this.#list.find(
      (each) => address.includes(each.address) && (!each.method || each.method === call.method),
    )
    if (fault?.times !== undefined && --fault.times <= 0)
      this.#list = this.#list.filter((each) => each !== fault)
    return fault
  }
}

/** The answer that takes the place of the service's own, if any. */
export function replacement(outcome: Outcome | undefined, call: Call): Answer | undefined {
  if (outcome?.type === 'refuse') {
    const { status, code, message = 'Refused on request', headers = {} } = outcome
    const answer = json({ code, message, description: 'Provoked by the control address' }, status)
    return { ...answer, headers: { ...answer.headers, ...headers } }
  }
  if (outcome?.type === 'page') return html('<!doctype html><title>Un instant</title><p>…', outcome.status)
  if (outcome?.type === 'redirect') {
    return { status: 302, headers: { Location: outcome.to ?? call.address.href }, body: new Uint8Array() }
  }
  return undefined
}

function forged(body: Uint8Array): Uint8Array {
  const other = Uint8Array.from(body)
  other[other.length >> 1]! ^= 1
  return other
}

/** Sends the answer, disturbed on its way by `outcome`. */
export function send(response: ServerResponse, answer: Answer, outcome?: Outcome): void {
  if (outcome?.type === 'drop') return void response.destroy()
  const length = outcome?.type === 'length' ? outcome.value : answer.body.length
  const hasBody = answer.status !== 204 && answer.status !== 304
  response.writeHead(answer.status, {
    ...answer.headers,
    ...(hasBody && length !== null ? { 'Content-Length': length } : {}),
  })
  if (outcome?.type === 'cut') {
    const part = answer.body.subarray(0, outcome.after ?? Math.floor(answer.body.length / 2))
    response.write(part, () => response.destroy())
  } else if (length !== null && length > answer.body.length) {
    // The client would wait for the missing bytes until its time-out.
    response.write(answer.body, () => response.destroy())
  } else {
    // Bytes beyond the length would spoil the next answer on this connection.
    const body = outcome?.type === 'forge' ? forged(answer.body) : answer.body
    response.end(body.subarray(0, length ?? undefined))
  }
}
