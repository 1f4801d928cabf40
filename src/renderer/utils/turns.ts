/** Milliseconds of work after which the page is due a turn, so that it goes on answering its user. */
const LIMIT = 12

/** Lets the page draw and answer before what comes next. */
export function nextTurn(): Promise<void> {
  if (typeof scheduler === 'undefined') return new Promise((resolve) => setTimeout(resolve))
  return scheduler.yield()
}

/** For long work in pieces: to be awaited before each, it gives the page a turn when that is due. */
export function takingTurns(): () => Promise<void> {
  let start = performance.now()
  return async () => {
    if (performance.now() - start < LIMIT) return
    await nextTurn()
    start = performance.now()
  }
}
