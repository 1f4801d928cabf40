/**
 * The starts, resumes and removals of downloads that have not ended yet, by video. The next step for the same video
 * waits for their end; `repairDownloads` leaves such a video alone.
 */
const underWay = new Map<string, Promise<void>>()

export function isUnderWay(id: string): boolean {
  return underWay.has(id)
}

/** Runs `act` once nothing else is being done with the video's download. */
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
