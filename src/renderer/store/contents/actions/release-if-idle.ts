import { PowerSaveBlockerService } from '@/renderer/business/download/PowerSaveBlockerService'
import type { Context } from '../../tables'

/** The machine may fall asleep once no download runs any more. */
export function releaseIfIdle({ getters }: Pick<Context<'Contents'>, 'getters'>): void {
  if (getters.getDownloadStartedVideos.length === 0) PowerSaveBlockerService.getInstance().release()
}
