/** Milliseconds after which a disk counts as gone. A share whose machine is off can take a minute to say so. */
const PATIENCE = 5000

/** Paths about which a disk still owes an answer. */
const owed = new Set<string>()

/**
 * Asks a disk about a path, but waits no longer than `patience`. Until the answer comes after all, whatever else is
 * asked about the path fails at once: each open question holds one of the few threads that Node.js has for files.
 */
export function inTime<Answer>(
  path: string,
  ask: () => Promise<Answer>,
  patience = PATIENCE,
): Promise<Answer> {
  const silence = new Error(`The disk does not answer: ${path}`)
  if (owed.has(path)) return Promise.reject(silence)
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      owed.add(path)
      reject(silence)
    }, patience)
    void ask()
      .then(resolve, reject)
      .finally(() => {
        clearTimeout(timer)
        owed.delete(path)
      })
  })
}
