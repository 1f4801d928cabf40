/** Platform tokens. Each says whose it is and when it was given; all stay valid until they are expired together. */
import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Memory } from '../memory'
import type { Account } from './accounts'

const life = 12 * 3_600_000
const form = /\bctv-([a-z]+)-(\d+)-([0-9a-f]{32})\b/

export class Tokens {
  #last = 0
  #expiredUpTo = 0

  constructor(private readonly memory: Memory) {}

  /** No two tokens have the same time, so that `expireAll` ends all earlier ones and no later one. */
  give(account: Account): string {
    this.#last = Math.max(Date.now(), this.#last + 1)
    const claim = `${account.id}-${this.#last}`
    return `ctv-${claim}-${this.#sign(claim)}`
  }

  expireAll(): void {
    this.#expiredUpTo = this.#last = Math.max(Date.now(), this.#last)
  }

  read(token: string): { account: string; expired: boolean } | null {
    const [, account = '', time = '', signature = ''] = form.exec(token) ?? []
    const expected = this.#sign(`${account}-${time}`)
    if (
      signature.length !== expected.length ||
      !timingSafeEqual(Buffer.from(signature), Buffer.from(expected))
    ) {
      return null
    }
    return { account, expired: Number(time) <= this.#expiredUpTo || Number(time) + life < Date.now() }
  }

  /** Whether a text that should be free of secrets holds a token. */
  occursIn(text: string): boolean {
    return form.test(text)
  }

  #sign(claim: string): string {
    return createHmac('sha256', this.memory.data.secret).update(claim).digest('hex').slice(0, 32)
  }
}
