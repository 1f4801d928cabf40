import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'

/** Whoever waits has room now. His failure is told by his own start. */
export async function startNext({ dispatch }: Pick<Context<'Contents'>, 'dispatch'>): Promise<void> {
  await dispatch('updateDownloadQueue').catch((error: unknown) =>
    log.info('[Contents][A] A waiting download did not start: ', error),
  )
}
