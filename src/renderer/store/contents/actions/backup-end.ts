import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import type { Context } from '../../tables'

/** Its backup is under way. A copy that was saved before, and is only replaced, ends none. */
export function isBeingSaved({ getters }: Pick<Context<'Contents'>, 'getters'>, id: string): boolean {
  return getters.getPendingBackupVideos.some((video) => video.id === id)
}

/** For whoever takes a video out of the backup, in whatever way it ended. */
export function announceBackupEnd({ getters }: Pick<Context<'Contents'>, 'getters'>): void {
  if (getters.getPendingBackupVideos.length === 0) bus.$emit(Events.BACKUP_ENDED)
}
