/** Failures of platform requests that concern the whole window, whatever was asked for. */
import { verdictOn } from '@/renderer/business/download/verdict'
import { Events } from '@/renderer/events'
import { isDisconnectedError } from '@/renderer/model/error/AuthenticationError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { bus } from '@/renderer/utils/bus'

export function isMaintenanceError(error: unknown): boolean {
  return error instanceof MaintenanceError
}

/** The request itself was not refused: it can be sent again when the platform, or the user, is back. */
export function endsSession(error: unknown): boolean {
  return verdictOn(error) === 'ended'
}

/** Tells the window of such a failure, so that it leads the user to the right screen. */
export function announce(error: unknown): void {
  if (isDisconnectedError(error)) bus.$emit(Events.USER_HAVE_BEEN_DISCONNECTED)
  if (isMaintenanceError(error)) bus.$emit(Events.VYK_MAINTENANCE_ENTER)
}
