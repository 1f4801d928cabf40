/** Transfers that come back at once when nobody waits any more. */
const FIRST = 2
/** Milliseconds until twice as many may come back. The player often asks for its next fragment before. */
const PAUSE = 250
/** The same while some can't leave again: when they are stopped, each still has a hundred kilobytes on the way. */
const LONG_PAUSE = 2000

/** The passage of a transfer, as the line sees it. */
export interface LineUser {
  readonly isAwaited: boolean
  /** Until then a request takes nothing of the line, and a slow host may need seconds for it. */
  readonly isAnswered: boolean
  readonly canLeave: boolean
  go(): void
  leave(): void
}

/**
 * The line to the hosts, which all transfers share. While somebody waits for one of them and its answer comes in, the
 * answers of all others leave it. It is not enough that nobody reads them: the hosts would go on sending until every
 * buffer on the way is full, which takes many times longer than a fragment. So their connections are closed, and later
 * they ask for the rest.
 */
export class Line {
  private readonly users = new Set<LineUser>()
  private readonly queue = new Set<LineUser>()
  /** How many transfers that nobody waits for may use the line. */
  private room = Infinity
  private growth: NodeJS.Timeout | undefined

  /** Lets a transfer use the line, now or later. */
  join(passage: LineUser): void {
    this.queue.add(passage)
    this.arrange()
  }

  quit(passage: LineUser): void {
    this.queue.delete(passage)
    this.users.delete(passage)
    this.arrange()
  }

  /** To be called whenever somebody begins or ceases to wait for a transfer, and when a host answers. */
  arrange(): void {
    // What can't leave again has to stay away while a slow host makes somebody wait.
    const isNeeded = this.passages.some(
      (passage) => passage.isAwaited && (passage.isAnswered || this.someStay),
    )
    if (isNeeded) this.setRoom(0)
    else if (this.room === 0) this.setRoom(FIRST)

    let others = 0
    for (const passage of this.users) {
      if (passage.isAwaited || ++others <= this.room || !passage.isAnswered) continue
      this.users.delete(passage)
      this.queue.add(passage)
      passage.leave()
    }
    for (const passage of this.queue) {
      if (!passage.isAwaited && ++others > this.room) continue
      this.queue.delete(passage)
      this.users.add(passage)
      passage.go()
    }
  }

  private get passages(): LineUser[] {
    return [...this.users, ...this.queue]
  }

  private get someStay(): boolean {
    return this.passages.some((passage) => !passage.canLeave)
  }

  private setRoom(room: number): void {
    clearTimeout(this.growth)
    this.room = room
    if (room === 0 || room === Infinity) return
    this.growth = setTimeout(
      () => {
        this.setRoom(this.queue.size > 0 ? room * 2 : Infinity)
        this.arrange()
      },
      this.someStay ? LONG_PAUSE : PAUSE,
    )
  }
}
