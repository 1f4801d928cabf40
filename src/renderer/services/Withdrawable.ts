import { afterFilm } from './after-film'

/** What is shown to the user, or waits for the end of a film, and can be withdrawn. */
export class Withdrawable {
  private readonly withdrawals = new Set<() => void>()

  /** Shows an element after the film that plays, or now and `overFilm`. Returns the function that withdraws it. */
  show(make: () => { destroy(): void }, overFilm = false): () => void {
    let element: { destroy(): void } | undefined
    let stopWaiting: (() => void) | undefined
    const open = () => void (element = make())
    const withdraw = () => {
      if (!this.withdrawals.delete(withdraw)) return
      stopWaiting?.()
      element?.destroy()
    }
    this.withdrawals.add(withdraw)
    if (overFilm) open()
    else stopWaiting = afterFilm(open)
    return withdraw
  }

  withdrawAll(): void {
    for (const withdraw of this.withdrawals) withdraw()
  }
}
