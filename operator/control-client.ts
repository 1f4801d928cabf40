/** Steers a running operator from a test: `await control.do({ type: 'expire-tokens' })`. */
import { request } from 'node:https'
import type { Command } from './control/commands'
import type { OperatorState } from './control/control-service'
import type { JournalEntry } from './http/journal'

export type { Command, JournalEntry, OperatorState }

export class OperatorControl {
  /** `ca` is the text of the operator's certificate, unless the process trusts it already. */
  constructor(
    private readonly address: string,
    private readonly ca?: string,
  ) {}

  do(command: Command): Promise<OperatorState> {
    return this.#ask('/control/commands', command) as Promise<OperatorState>
  }

  state(): Promise<OperatorState> {
    return this.#ask('/control/state') as Promise<OperatorState>
  }

  /** The requests in order of arrival, from the one after `number`. */
  journal(number = 0): Promise<JournalEntry[]> {
    return this.#ask(`/control/journal?after=${number}`) as Promise<JournalEntry[]>
  }

  #ask(path: string, body?: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const options = {
        ca: this.ca,
        method: body ? 'POST' : 'GET',
        headers: { 'Content-Type': 'application/json' },
        // No agent, so that no connection outlives a test.
        agent: false,
      }
      const sent = request(this.address + path, options, async (response) => {
        const text = Buffer.concat(await response.toArray()).toString()
        if (response.statusCode === 200) resolve(JSON.parse(text))
        else reject(new Error(`${path}: ${response.statusCode} ${text}`))
      })
      sent.on('error', reject)
      sent.end(body && JSON.stringify(body))
    })
  }
}
