import type { Call } from './call'

/** One request as the services saw it. Preflights and control requests are left out. */
export interface JournalEntry {
  /** Counts from 1 in order of arrival. */
  number: number
  method: string
  /** Path and query. */
  address: string
  /** Names in lower case. */
  headers: Record<string, string>
  /** Text of a readable body, Base64 of any other. */
  body: string
  /** Milliseconds since the epoch; `endedAt` is null while the request runs. */
  startedAt: number
  endedAt: number | null
  /** Null while the request runs and when no answer left. */
  status: number | null
  /** Why the request was refused or disturbed, or what is wrong with it. */
  remarks: string[]
}

const longestJournal = 20_000

export class Journal {
  #entries: JournalEntry[] = []
  #last = 0

  begin(call: Call): JournalEntry {
    const entry: JournalEntry = {
      number: ++this.#last,
      method: call.method,
      address: call.address.pathname + call.address.search,
      headers: Object.fromEntries(Object.entries(call.headers).map(([name, value]) => [name, String(value)])),
      body: call.body.toString(
        /json|text|urlencoded/.test(call.headers['content-type'] ?? '') ? 'utf8' : 'base64',
      ),
      startedAt: Date.now(),
      endedAt: null,
      status: null,
      remarks: [],
    }
    this.#entries.push(entry)
    if (this.#entries.length > longestJournal) this.#entries.splice(0, longestJournal / 10)
    return entry
  }

  /** The entries after the one with this number. */
  after(number: number): JournalEntry[] {
    return this.#entries.filter((entry) => entry.number > number)
  }

  clear(): void {
    this.#entries = []
  }
}
