import { ErrorType, JexError } from '@/renderer/model/error/JexError'
import { VodError, VodErrorType } from '@/renderer/model/error/VodError'
import { GivenUp, whileWanted } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'

/** Milliseconds until a service is asked again, and then once more. */
const PAUSES = [1000, 3000]

/**
 * What `ask` gives. A service that stumbles for a moment is asked again before the user is told of it: only the failure
 * of the last try is his to know.
 */
export async function untilAnswered<Result>(
  ask: (isLast: boolean) => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  for (const pause of PAUSES) {
    try {
      return await ask(false)
    } catch (error) {
      if (isFinal(error)) throw error
      log.info('A service is asked again: ', error)
      await whileWanted(signal, new Promise((resolve) => setTimeout(resolve, pause)))
    }
  }
  return ask(true)
}

/**
 * To ask again would change nothing, or only keep the user waiting: the service has said no, nobody waits any more, or
 * the first question of a sign-in has found no network.
 */
function isFinal(error: unknown): boolean {
  if (error instanceof VodError) return !error.isCommon && error.details.code !== VodErrorType.INTERNAL_ERROR
  if (!(error instanceof JexError)) return error instanceof GivenUp
  const { httpStatus = 0 } = error.details
  return error.type !== ErrorType.INTERNAL && httpStatus < 500
}
