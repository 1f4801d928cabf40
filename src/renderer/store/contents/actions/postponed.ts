/** Downloads for which nobody has answered. They are asked for again after a while, and let the others go first. */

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

/** The network is back, or the user has left. */
export function forgetPostponed(): void {
  for (const timer of postponed.values()) clearTimeout(timer)
  postponed.clear()
}
