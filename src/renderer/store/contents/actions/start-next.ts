import { log } from '@/renderer/utils/log'
import type { Context } from '../../tables'

/** Starts queued downloads when another one has made room. A failed start shows its own message. */
export async function startNext(context: Pick<Context<'Contents'>, 'dispatch'>): Promise<void> {
  try {
    await context.dispatch('updateDownloadQueue')
  } catch (error) {
    log.info('[Contents][A] A waiting download did not start: ', error)
  }
}
