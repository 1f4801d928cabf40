/*
 * Wraps the four timer functions of `window` so that one live set holds the ids of pending timers,
 * which a test can read at any moment.
 */
import { vi } from 'vitest'

/** The timers that are running, of those started from now on. */
export function watchTimers(): Set<number> {
  const running = new Set<number>()
  // Taken before the spies are set; otherwise the wrappers would call themselves without end.
  const { setTimeout, setInterval, clearTimeout, clearInterval } = window
  vi.spyOn(window, 'setTimeout').mockImplementation(((act: () => void, ms: number) => {
    const id = setTimeout(() => {
      // A timeout is over once it fires, whereas an interval stays until cleared.
      running.delete(id)
      act()
    }, ms)
    running.add(id)
    return id
  }) as never)
  vi.spyOn(window, 'setInterval').mockImplementation(((act: () => void, ms: number) => {
    const id = setInterval(act, ms)
    running.add(id)
    return id
  }) as never)
  for (const [name, clear] of [
    ['clearTimeout', clearTimeout],
    ['clearInterval', clearInterval],
  ] as const) {
    vi.spyOn(window, name).mockImplementation((id) => {
      running.delete(id as number)
      clear(id)
    })
  }
  return running
}
