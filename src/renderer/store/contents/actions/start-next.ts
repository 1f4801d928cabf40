import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'

/** Starts queued downloads when another one has made room. A failed start shows its own message. */
export async function startNext({ dispatch }: Pick<Context<'Contents'>, 'dispatch'>): Promise<void> {
  await dispatch('updateDownloadQueue').catch((error: unknown) =>
    log.info('[Contents][A] A waiting download did not start: ', error),
  )
}
