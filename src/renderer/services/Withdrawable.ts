import { afterFilm } from './after-film'

/** What is shown to the user, or waits for the end of a film, and can be withdrawn. */
export class Withdrawable {
  private readonly withdrawals = new Set<() => void>()

  /** Shows an element now or, if it `waitsForFilm`, after the film that plays. Returns the function that withdraws it. */
  show(make: () => { destroy(): void }, waitsForFilm = false): () => void {
    let element: { destroy(): void } | undefined
    let stopWaiting: (() => void) | undefined
    const open = () => void (element = make())
    const withdraw = () => {
      if (!this.withdrawals.delete(withdraw)) return
      stopWaiting?.()
      element?.destroy()
    }
    this.withdrawals.add(withdraw)
    if (waitsForFilm) stopWaiting = afterFilm(open)
    else open()
    return withdraw
  }

  withdrawAll(): void {
    for (const withdraw of this.withdrawals) withdraw()
  }
}
