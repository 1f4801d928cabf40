/** Sign-on sessions: who holds which cookie. */
import { randomUUID } from 'node:crypto'
import type { Call } from '../http/call'
import type { Memory } from '../memory'
import type { Scenarios } from '../control/scenarios'
import type { Account } from './accounts'

export const sessionCookie = 'quorix'
/** Seconds. */
export const sessionLife = 180 * 86_400

/**
 * `since` is in milliseconds and `sessionLife` in seconds, hence the factor: 15,552,000 s become
 * 15,552,000,000 ms.
 */
const isOver = ({ since }: { since: number }) => since + sessionLife * 1000 < Date.now()

export class Sessions {
  constructor(
    private readonly memory: Memory,
    private readonly scenarios: Scenarios,
  ) {}

  /** Begins a session and gives its cookie's value. */
  begin(account: Account): string {
    const id = randomUUID()
    this.memory.change(({ sessions }) => {
      // Sessions that ran out are swept out only here, when another begins. `Object.entries` has
      // copied the list, so deleting during the loop skips none.
      for (const [old, session] of Object.entries(sessions)) if (isOver(session)) delete sessions[old]
      sessions[id] = { account: account.id, since: Date.now() }
    })
    return id
  }

  /** The customer whose cookie came with the request. */
  accountOf(call: Call): Account | undefined {
    const session = this.memory.data.sessions[call.cookies.get(sessionCookie) ?? '']
    // A session past its life counts as none, even while its record is still stored.
    if (!session || isOver(session)) return undefined
    // The session keeps just the id; the account is looked up anew at each request.
    return this.scenarios.account(session.account)
  }

  end(call: Call): void {
    const id = call.cookies.get(sessionCookie) ?? ''
    if (id in this.memory.data.sessions) this.memory.change(({ sessions }) => delete sessions[id])
  }

  endAll(): void {
    this.memory.change((data) => (data.sessions = {}))
  }
}
