import { setTimeout as wait } from 'node:timers/promises'

/** Milliseconds. */
const PAUSES = [100, 400, 1500]

/** Repeats a write that fails: another program may be reading the file just then. A full disk is told at once. */
export async function patiently(write: () => Promise<void>): Promise<void> {
  for (const pause of PAUSES) {
    try {
      return await write()
    } catch (failure) {
      if (isDiskFull(failure)) throw failure
      await wait(pause)
    }
  }
  return write()
}

export function isDiskFull(failure: unknown): boolean {
  return failure instanceof Error && 'code' in failure && failure.code === 'ENOSPC'
}
