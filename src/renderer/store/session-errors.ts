/** The two failures of platform requests that concern the whole window: it is told of them when they are recognised. */
import { Events } from '@/renderer/events'
import { AuthenticationError, AuthenticationErrorType } from '@/renderer/model/error/AuthenticationError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { bus } from '@/renderer/utils/bus'

/** The platform no longer knows the user. */
export function isDisconnectedError(error: unknown): boolean {
  const isDisconnected = isDisconnection(error)
  if (isDisconnected) bus.$emit(Events.USER_HAVE_BEEN_DISCONNECTED)
  return isDisconnected
}

export function isMaintenanceError(error: unknown): boolean {
  const isMaintenance = error instanceof MaintenanceError
  if (isMaintenance) bus.$emit(Events.VYK_MAINTENANCE_ENTER)
  return isMaintenance
}

/** Whether it is one of the two. Unlike those above it announces nothing. */
export function endsSession(error: unknown): boolean {
  return isDisconnection(error) || error instanceof MaintenanceError
}

function isDisconnection(error: unknown): boolean {
  return (
    error instanceof AuthenticationError &&
    error.details.code === AuthenticationErrorType.AUTHENTICATION_DISCONNECTED_ERROR
  )
}
