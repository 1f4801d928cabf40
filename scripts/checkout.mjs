/** Where the scripts work, and how they end when that is not possible. */
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Ends the program with one sentence that says what to do. */
export function giveUp(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

/** Does something that writes into the checkout. Ends the program where that is not possible, and says so. */
export async function writing(work) {
  try {
    await work()
  } catch (error) {
    if (!['EACCES', 'EPERM', 'EROFS'].includes(error.code)) throw error
    giveUp(
      `Something has to be installed or built first, but ${error.path ?? root} can’t be written: give yourself the right to, or start in a copy of the project that is yours.`,
    )
  }
}
