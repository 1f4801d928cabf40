/** Moves between declared states, and calls `onEntered` for each state that it enters. */
export class StateMachine<State extends string | number> {
  private state: State
  private moveCount = 0

  constructor(
    private readonly start: State,
    /** For each state, those that may follow it. */
    private readonly moves: Record<State, readonly State[]>,
    /** Called after the move, with the state that was left. */
    private readonly onEntered: Record<State, (left: State) => void>,
  ) {
    this.state = start
  }

  get current(): State {
    return this.state
  }

  /** Changes with every move, so that a caller notices a state that was left and entered again. */
  get visit(): number {
    return this.moveCount
  }

  mayGoTo(state: State): boolean {
    return this.moves[this.state].includes(state)
  }

  /** Does not check `moves`: callers that must respect them ask `mayGoTo` first. */
  goTo(state: State): void {
    const left = this.state
    this.state = state
    this.moveCount += 1
    this.onEntered[state](left)
  }

  /** Returns to the start without calling `onEntered`. */
  reset(): void {
    this.state = this.start
    this.moveCount += 1
  }
}
