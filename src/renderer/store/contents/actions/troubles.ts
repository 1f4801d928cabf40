/** Downloads that trouble holds up. They stay in the queue, but the others go first until their pauses are over. */
import { Patience } from '@/renderer/business/download/Patience'
import type { Verdict } from '@/renderer/business/download/verdict'
import type { Context } from '../../tables'
import { startNext } from './start-next'

/** Milliseconds. Longer than any outage that is worth a question: what a download needs may be gone for good. */
const HOUR = 3_600_000

/** On the way to a running download. */
export const starts = new Patience()
/** For downloads that have run, and can go on. */
export const transfers = new Patience(HOUR)

/** False when the title's trouble has lasted so long that it must be its own. */
export function holdUp(
  context: Pick<Context<'Contents'>, 'getters' | 'dispatch'>,
  patience: Patience,
  id: string,
  verdict: Verdict,
): boolean {
  const { getQueuedVideos, getCreatingOrCreatedVideos } = context.getters
  const isAlone = [...getQueuedVideos, ...getCreatingOrCreatedVideos].every((video) => video.id === id)
  return patience.wait(id, () => void startNext(context), verdict === 'doubtful' && isAlone)
}

export function isHeldUp(id: string): boolean {
  return starts.isWaiting(id) || transfers.isWaiting(id)
}

/** For a title that the user has paused, or asked for anew. */
export function forgetTrouble(id: string): void {
  starts.forget(id)
  transfers.forget(id)
}

/** For when the network is back, so that all can try at once, and for when the user has left. */
export function forgetTroubles(): void {
  starts.clear()
  transfers.clear()
}
