import { Patience } from '@/renderer/business/download/Patience'
import { verdictOn } from '@/renderer/business/download/verdict'
import { log } from '@/renderer/utils/log'
import { inSession } from '../../session-bound'
import type { Context } from '../../tables'

const conversions = new Patience()

/** For a film that becomes a digital copy: repeats the step until it succeeds, is refused, or has failed for minutes. */
export async function pastTrouble<Result>(
  context: Pick<Context<'Contents'>, 'rootState'>,
  id: string,
  step: () => Promise<Result>,
): Promise<Result> {
  conversions.forget(id)
  for (;;) {
    conversions.begin(id)
    try {
      const result = await step()
      conversions.pass(id)
      return result
    } catch (error) {
      const failure = { verdict: verdictOn(error), isAlone: true }
      const pause = new Promise<void>((resolve, reject) => {
        if (conversions.fail(id, failure, resolve) !== 'held up') reject(error as Error)
      })
      log.info(`[Contents][A] ${id} failed to become a digital copy: `, error)
      await inSession(context, pause)
    }
  }
}
