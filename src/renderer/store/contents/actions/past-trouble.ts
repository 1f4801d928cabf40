import { Patience } from '@/renderer/business/download/Patience'
import { verdictOn } from '@/renderer/business/download/verdict'
import { log } from '@/renderer/utils/log'
import { inSession } from '../../session-bound'
import { endsSession } from '../../session-errors'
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
    try {
      const result = await step()
      conversions.hasPassed(id)
      return result
    } catch (error) {
      const verdict = verdictOn(error)
      if (endsSession(error) || verdict === 'refused') throw error
      log.info(`[Contents][A] ${id} is tried again: `, error)
      const pause = new Promise<void>((resolve, reject) => {
        if (!conversions.wait(id, resolve, verdict === 'doubtful')) reject(error as Error)
      })
      await inSession(context, pause)
    }
  }
}
