import { GivenUp } from '@/renderer/utils/given-up'

/**
 * The starts, resumes, removals and new licences of downloads that have not ended yet, by video. The next step for the
 * same video waits for their end; `repairDownloads` leaves such a video alone.
 */
const underWay = new Map<string, Promise<void>>()

/** The last start of each video's download. */
const starts = new Map<string, AbortController>()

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

/** For a start that begins: the signal by which `insteadOfStart` ends it. */
export function beginStart(id: string): AbortSignal {
  const start = new AbortController()
  starts.set(id, start)
  return start.signal
}

/** Like `inTurn`, but does not wait for a start to succeed: it could wait as long as the platform is silent. */
export function insteadOfStart<Result>(id: string, act: () => Promise<Result>): Promise<Result> {
  starts.get(id)?.abort(new GivenUp())
  return inTurn(id, act)
}
