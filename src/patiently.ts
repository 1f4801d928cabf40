/**
 * On Windows nobody can replace or remove a file that another program has open: a scanner, a preview, a backup. It lets
 * go after a moment.
 */
import { setTimeout as wait } from 'node:timers/promises'

/** Milliseconds, two seconds altogether. */
const PAUSES = [50, 100, 150, 200, 250, 300, 400, 550]

/** Repeats a write that fails. A full disk is told at once. */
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

/** The same for a file of which the whole process has need: it stands still, and only when the file is in use. */
export function patientlySync(write: () => void): void {
  for (const pause of PAUSES) {
    try {
      return write()
    } catch (failure) {
      if (!isInUse(failure)) throw failure
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause)
    }
  }
  write()
}

/** The names that the system has for it. */
export function isInUse(failure: unknown): boolean {
  return hasCode(failure, 'EBUSY') || hasCode(failure, 'EPERM')
}

export function isDiskFull(failure: unknown): boolean {
  return hasCode(failure, 'ENOSPC')
}

const hasCode = (failure: unknown, code: string) =>
  failure instanceof Error && 'code' in failure && failure.code === code
