import type { Verdict } from './verdict'

/** Milliseconds. Each pause is twice as long as the one before. */
const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 120_000

/**
 * A title is given up when its failures weigh so much, and lie so many milliseconds apart. With less weight some wishes
 * would be lost in an evening in which every third request fails.
 */
const ENOUGH = 6
const SPREAD = 180_000
/** The weight of a failure that may as well be an outage's: many of them are believed after an hour. */
const LITTLE = 1 / 12
/**
 * The weight of a part that its host withholds while others wait, too. Several titles can each lack one for reasons of
 * their own, such as addresses that no longer hold: that is believed after some twenty minutes.
 */
const SOME = 1 / 4

export interface Failure {
  verdict: Verdict
  /** No other title is there to tell. */
  isAlone: boolean
  /**
   * How far the title has come: 0, unless it takes several steps. Bad luck strikes here and there, but a title that is
   * broken never gets any further. So what has failed at earlier steps no longer speaks against it.
   */
  step?: number
}

/** What becomes of a title that has failed. */
export type Outcome =
  /** It was refused, or its trouble is its own. */
  | 'given up'
  /** It waits until its user is back. */
  | 'rests'
  /** It is tried again after a pause. */
  | 'held up'

interface Trouble {
  /** The weight of all failures that speak against the title, when the first of them was, and at which step they were. */
  weight: number
  since: number
  step: number
  /** The last failure. */
  verdict: Verdict
  failedAt: number
  /** Milliseconds. */
  pause: number
  /** By a try that began after the last failure. Where a host withholds a part, any other that has come since tells. */
  othersGetThrough: boolean
  /** During a pause. */
  next?: { timer: ReturnType<typeof setTimeout>; again(): void }
}

/**
 * Lets titles that have met trouble try again after growing pauses, until it is clear that the trouble is their own.
 * Against a title speak only its own tries, and only those that fail while others get through: never the time for which
 * it stands in the queue. When no other title is there to tell, the kind of failure must.
 */
export class Patience {
  private readonly troubles = new Map<string, Trouble>()
  /** When each title's last try began. */
  private readonly begun = new Map<string, number>()

  /** To be called when a title tries: what was under way before a trouble tells nothing about it. */
  begin(id: string): void {
    this.begun.set(id, performance.now())
  }

  /** The title has got through. The others, if that tells them anything, try again at once. */
  pass(id: string): void {
    this.forget(id)
    const begun = this.begun.get(id) ?? -Infinity
    const told = [...this.troubles.values()].filter(
      ({ othersGetThrough, verdict, failedAt }) =>
        !othersGetThrough && (verdict === 'withheld' || failedAt <= begun),
    )
    for (const trouble of told) trouble.othersGetThrough = true
    for (const trouble of told) tryAgain(trouble)
  }

  /** `again` is called after the pause of a title that is held up. */
  fail(id: string, failure: Failure, again: () => void): Outcome {
    const before = this.troubles.get(id)
    this.forget(id)
    switch (failure.verdict) {
      case 'refused':
        return 'given up'
      case 'abroad':
      case 'ended':
        return 'rests'
      case 'withheld':
      case 'doubtful':
      case 'failing':
      case 'passing': {
        const trouble = goOn(failure, weigh(failure, before), before)
        if (trouble.weight >= ENOUGH && trouble.failedAt - trouble.since >= SPREAD) return 'given up'
        trouble.next = { again, timer: setTimeout(() => tryAgain(trouble), trouble.pause) }
        this.troubles.set(id, trouble)
        return 'held up'
      }
    }
  }

  isWaiting(id: string): boolean {
    return this.troubles.get(id)?.next !== undefined
  }

  /** The trouble is probably the title's own. */
  isSuspect(id: string): boolean {
    return (this.troubles.get(id)?.weight ?? 0) >= ENOUGH / 2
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

/** What the failure adds to what speaks against its title. */
function weigh({ verdict, isAlone }: Failure, before?: Trouble): number {
  if (before?.othersGetThrough) return 1
  if (!isAlone) return verdict === 'withheld' ? SOME : 0
  if (verdict === 'withheld' || verdict === 'doubtful') return 1
  // A service that fails is believed the sooner the more speaks against the title already. Silence by itself tells
  // nothing.
  return Math.max(before?.weight ?? 0, verdict === 'failing' ? 1 : 0) * LITTLE
}

/** The title's trouble after one more failure of this weight. */
function goOn({ verdict, step = 0 }: Failure, weight: number, before?: Trouble): Trouble {
  const failedAt = performance.now()
  // Where others get through, an early try is worth while.
  const pause = before && !before.othersGetThrough ? Math.min(2 * before.pause, LONGEST_PAUSE) : FIRST_PAUSE
  const last = { verdict, failedAt, pause, othersGetThrough: false }
  if (!before?.weight || step > before.step) return { ...last, weight, since: failedAt, step }
  const added = step === before.step ? weight : 0
  return { ...last, weight: before.weight + added, since: before.since, step: before.step }
}

function tryAgain(trouble: Trouble): void {
  const { next } = trouble
  trouble.next = undefined
  clearTimeout(next?.timer)
  next?.again()
}
