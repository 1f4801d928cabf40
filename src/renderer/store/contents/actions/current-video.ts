import type { Video } from '@/renderer/model/contents/Video'
import type { Context } from '../../tables'

/** The state's current object: a refresh can replace it while an action waits. */
export function currentVideo({ state }: Pick<Context<'Contents'>, 'state'>, id: string): Video {
  const video = state.getVideoFromId(id)
  if (!video) throw new Error('The library no longer has this video')
  return video
}
