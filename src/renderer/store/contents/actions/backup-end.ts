import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'
import type { Context } from '../../tables'

/** For whoever takes a video out of the backup, in whatever way it ended. */
export function announceBackupEnd({ getters }: Pick<Context<'Contents'>, 'getters'>): void {
  if (getters.getPendingBackupVideos.length === 0) bus.$emit(Events.BACKUP_ENDED)
}
