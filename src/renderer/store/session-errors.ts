/** Failures of platform requests that say nothing of what was asked: they concern the whole window. */
import { Events } from '@/renderer/events'
import { AuthenticationError, AuthenticationErrorType } from '@/renderer/model/error/AuthenticationError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { bus } from '@/renderer/utils/bus'
import { GivenUp } from '@/renderer/utils/given-up'

/** The platform no longer knows the user. */
export function isDisconnectedError(error: unknown): boolean {
  return (
    error instanceof AuthenticationError &&
    error.details.code === AuthenticationErrorType.AUTHENTICATION_DISCONNECTED_ERROR
  )
}

export function isMaintenanceError(error: unknown): boolean {
  return error instanceof MaintenanceError
}

/** Whatever was asked for can be asked again when the platform, or the user, is back. */
export function endsSession(error: unknown): boolean {
  return isDisconnectedError(error) || isMaintenanceError(error) || error instanceof GivenUp
}

/** Tells the window of such a failure: it leads the user on. */
export function announce(error: unknown): void {
  if (isDisconnectedError(error)) bus.$emit(Events.USER_HAVE_BEEN_DISCONNECTED)
  if (isMaintenanceError(error)) bus.$emit(Events.VYK_MAINTENANCE_ENTER)
}
