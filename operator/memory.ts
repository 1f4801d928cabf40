/** What the operator remembers from one run to the next, as the real services would. */
import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

export interface Remembered {
  /** The ready-made orders are dated from here (ms since the epoch). */
  firstStart: number
  /** Signs the platform's tokens. */
  secret: string
  /** Sign-on sessions by the value of their cookie. */
  sessions: Record<string, { account: string; since: number }>
  /** Households whose terminal was registered after they signed in. */
  registered: string[]
  /** Orders made after the first start, by `household/article`; `issue` counts the orders of one article. */
  orders: Record<string, { issue: number; since: number }>
  /** Titles provided anew, by the number of the video. */
  files: Record<string, { revision: number; title?: string }>
  playSessions: { last: number; open: Record<string, { household: string; video: string; usage: string }> }
}

export class Memory {
  #data: Remembered

  /** Without `path` everything is forgotten with the program. */
  constructor(private readonly path?: string) {
    this.#data = (path && readMemory(path)) || blank()
  }

  get data(): Readonly<Remembered> {
    return this.#data
  }

  change(edit: (data: Remembered) => void): void {
    edit(this.#data)
    if (!this.path) return
    mkdirSync(dirname(this.path), { recursive: true })
    writeFileSync(`${this.path}.tmp`, JSON.stringify(this.#data), { mode: 0o600 })
    renameSync(`${this.path}.tmp`, this.path)
  }

  /** Back to the first day. Tokens stay readable, so that their holders are told that they have expired. */
  forget(): void {
    this.change((data) => Object.assign(data, { ...blank(), secret: data.secret }))
  }
}

function blank(): Remembered {
  return {
    firstStart: Date.now(),
    secret: randomBytes(32).toString('hex'),
    sessions: {},
    registered: [],
    orders: {},
    files: {},
    playSessions: { last: 0, open: {} },
  }
}

function readMemory(path: string): Remembered | null {
  try {
    return { ...blank(), ...(JSON.parse(readFileSync(path, 'utf8')) as Partial<Remembered>) }
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT')
      console.error(`${path} can't be read: starting anew`)
    return null
  }
}
