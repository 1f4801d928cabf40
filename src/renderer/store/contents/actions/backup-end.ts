import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import type { Context } from '../../tables'

/** Whether the video's backup is under way. A saved copy that is only downloaded again does not count. */
export function isBeingSaved({ getters }: Pick<Context<'Contents'>, 'getters'>, id: string): boolean {
  return getters.getPendingBackupVideos.some((video) => video.id === id)
}

/** To be called when a video's backup has ended, with or without success. The last one ends the whole backup. */
export function announceBackupEnd({ getters }: Pick<Context<'Contents'>, 'getters'>): void {
  if (getters.getPendingBackupVideos.length === 0) bus.$emit(Events.BACKUP_ENDED)
}
