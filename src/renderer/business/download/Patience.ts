/** Milliseconds. Each pause is twice as long as the one before. */
const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 120_000

/** Milliseconds that trouble may stay with one title while others get through. */
const LIMIT = 180_000

interface Trouble {
  since: number
  tries: number
  /** When another title has first got through meanwhile. */
  passedAt?: number
  /** During a pause. */
  next?: { timer: ReturnType<typeof setTimeout>; again(): void }
}

/** Lets titles that have met trouble try again after growing pauses, until it is clear that the trouble is their own. */
export class Patience {
  private readonly troubles = new Map<string, Trouble>()

  /** `limitAlone`: milliseconds after which a doubtful title is given up though no other has got through. */
  constructor(private readonly limitAlone = LIMIT) {}

  /**
   * Begins the title's next pause, after which `again` is called. Gives false, and forgets the title, when its trouble
   * has lasted too long. `isSuspect`: the trouble can be the title's own, and no other title is there to tell.
   */
  wait(id: string, again: () => void, isSuspect: boolean): boolean {
    const now = performance.now()
    const trouble = this.troubles.get(id) ?? { since: now, tries: 0 }
    const { since, passedAt = now } = trouble
    this.forget(id)
    if (now - passedAt >= LIMIT || (isSuspect && now - since >= this.limitAlone)) return false
    const pause = Math.min(FIRST_PAUSE * 2 ** trouble.tries++, LONGEST_PAUSE)
    trouble.next = { again, timer: setTimeout(() => tryAgain(trouble), pause) }
    this.troubles.set(id, trouble)
    return true
  }

  isWaiting(id: string): boolean {
    return this.troubles.get(id)?.next !== undefined
  }

  /** The title has got through. The others, for which this is the first good sign, try again at once. */
  hasPassed(id: string): void {
    this.forget(id)
    const others = [...this.troubles.values()].filter(({ passedAt }) => passedAt === undefined)
    for (const trouble of others) trouble.passedAt = performance.now()
    for (const trouble of others) tryAgain(trouble)
  }

  forget(id: string): void {
    clearTimeout(this.troubles.get(id)?.next?.timer)
    this.troubles.delete(id)
  }

  /** For when the network is back, so that all can try at once, and for when the user has left. */
  clear(): void {
    for (const id of this.troubles.keys()) this.forget(id)
  }
}

function tryAgain(trouble: Trouble): void {
  const { next } = trouble
  trouble.next = undefined
  clearTimeout(next?.timer)
  next?.again()
}
