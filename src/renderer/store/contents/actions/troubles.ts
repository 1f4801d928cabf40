/** Downloads that nobody has answered. Each is tried again after a pause; until then the others go first. */

/** Milliseconds. */
const PAUSE = 10_000

const postponed = new Map<string, ReturnType<typeof setTimeout>>()

export function postpone(id: string, askAgain: () => void): void {
  clearTimeout(postponed.get(id))
  const timer = setTimeout(() => {
    postponed.delete(id)
    askAgain()
  }, PAUSE)
  postponed.set(id, timer)
}

export function isPostponed(id: string): boolean {
  return postponed.has(id)
}

/** For when the network is back, so that all can start at once, and for when the user has left. */
export function forgetPostponed(): void {
  for (const timer of postponed.values()) clearTimeout(timer)
  postponed.clear()
}
