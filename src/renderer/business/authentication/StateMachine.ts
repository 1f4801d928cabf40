/** Moves between declared states and tells of each one that is entered. */
export class StateMachine<State extends string | number> {
  private state: State
  private moveCount = 0

  constructor(
    private readonly start: State,
    /** The states that may follow each one. */
    private readonly moves: Record<State, readonly State[]>,
    /** Called after the move, with the state that was left. */
    private readonly onEntered: Record<State, (left: State) => void>,
  ) {
    this.state = start
  }

  get current(): State {
    return this.state
  }

  /** Another one after each move, also after one that led back. */
  get visit(): number {
    return this.moveCount
  }

  mayGoTo(state: State): boolean {
    return this.moves[this.state].includes(state)
  }

  /** Moves in any case: who is free not to move asks `mayGoTo` before. */
  goTo(state: State): void {
    const left = this.state
    this.state = state
    this.moveCount += 1
    this.onEntered[state](left)
  }

  /** Back to the start, without telling. */
  reset(): void {
    this.state = this.start
    this.moveCount += 1
  }
}
