/** Downloads that trouble holds up. They stay in the queue, but the others go first until their pauses are over. */
import { Patience, type Failure, type Outcome } from '@/renderer/business/download/Patience'
import type { Video } from '@/renderer/model/contents/Video'
import type { Context } from '../../tables'
import { startNext } from './start-next'

/** On the way to a running download. */
export const preparations = new Patience()
/** For downloads that have run, and can go on. */
export const transfers = new Patience()

export function noteFailure(
  context: Pick<Context<'Contents'>, 'getters' | 'dispatch'>,
  patience: Patience,
  id: string,
  failure: Omit<Failure, 'isAlone'>,
): Outcome {
  const { getQueuedVideos, getCreatingOrCreatedVideos, getDownloadStartedVideos } = context.getters
  // What runs already tells whether hosts give parts, but not whether a start would succeed.
  const running = failure.verdict === 'withheld' ? getDownloadStartedVideos : []
  const others = [...getQueuedVideos, ...getCreatingOrCreatedVideos, ...running].filter(
    (video) => video.id !== id,
  )
  const isAlone = others.every(isSuspect)
  return patience.fail(id, { ...failure, isAlone }, () => void startNext(context))
}

/** What fails for reasons of its own tells nothing about other titles. */
function isSuspect({ id }: Video): boolean {
  return preparations.isSuspect(id) || transfers.isSuspect(id)
}

export function isHeldUp(id: string): boolean {
  return preparations.isWaiting(id) || transfers.isWaiting(id)
}

/** For a title that the user has paused, or asked for anew. */
export function forgetTrouble(id: string): void {
  preparations.forget(id)
  transfers.forget(id)
}

/** For when the network is back, so that all can try at once, and for when the user has left. */
export function forgetTroubles(): void {
  preparations.clear()
  transfers.clear()
}
