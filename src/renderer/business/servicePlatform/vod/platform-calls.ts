/** What the clients of the video platform share. */
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { GivenUp } from '@/renderer/utils/given-up'
import { log } from '@/renderer/utils/log'
import { isForLackOfToken } from '../tvinit/TvInit'

/** By this name the platform knows this installation in a household. */
export function getTerminalUniqueId(householdId: string): string {
  return `${RemoteService.jexId}-${householdId}`
}

/** Rethrows a maintenance, so that the caller does not report it as an error. */
export function checkMaintenanceError(error: unknown): void {
  if (!(error instanceof MaintenanceError)) return
  log.error(error.message)
  throw error
}

/** Reports the call's failure to the platform's log, but no maintenance, missing token or user who has left. */
export async function reporting<Result>(
  call: () => Promise<Result>,
  report: (error: unknown) => void,
): Promise<Result> {
  try {
    return await call()
  } catch (error) {
    checkMaintenanceError(error)
    if (!isForLackOfToken(error) && !(error instanceof GivenUp)) report(error)
    throw error
  }
}

/** Makes a call, and writes its failure into the local log behind `title`. */
export async function logging<Result>(title: string, call: () => Promise<Result>): Promise<Result> {
  try {
    return await call()
  } catch (error) {
    log.error(title, error)
    throw error
  }
}

/** Escapes the characters by which a name from outside could change more than its own part of an address. */
export function inPath(name: string): string {
  return String(name).replace(/[/\\?#]/g, encodeURIComponent)
}

export function inQuery(value: string): string {
  return inPath(value).replaceAll('&', '%26')
}
