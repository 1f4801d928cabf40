/**
 * The starts, resumes and removals of downloads that have not ended yet. Who wants something else of the same video
 * waits for their end; who repairs what an earlier run has left leaves them alone.
 */
const underWay = new Map<string, Promise<void>>()

export function isUnderWay(id: string): boolean {
  return underWay.has(id)
}

/** Does something with a video's download once nothing else is being done with it. */
export function inTurn<Result>(id: string, act: () => Promise<Result>): Promise<Result> {
  const earlier = underWay.get(id)
  const result = earlier ? earlier.then(act) : act()
  const ended = result.then(
    () => undefined,
    () => undefined,
  )
  underWay.set(id, ended)
  void ended.then(() => underWay.get(id) === ended && underWay.delete(id))
  return result
}

/** Resolves once nothing is being done with any download. */
export async function nothingUnderWay(): Promise<void> {
  while (underWay.size) await Promise.all(underWay.values())
}
