/** The signed-in user's account on the platform. */
import { AccountStatus } from '@/constants'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { User } from '@/renderer/model/authentication/User'
import { AuthenticationError } from '@/renderer/model/error/AuthenticationError'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { withoutSecrets } from '@/renderer/model/error/without-secrets'
import { log } from '@/renderer/utils/log'
import { failureRecord } from '../logger/VykLogRecord'
import { VykLoggerService } from '../logger/VykLoggerService'
import { TERMINAL_MODEL } from './CatalogueMapping'
import { checkMaintenanceError, getTerminalUniqueId } from './platform-calls'
import { textOf } from './platform-items'
import type { PlatformApi } from './PlatformApi'
import { vykApi } from './vyk-api'

/**
 * What the platform may answer, unchecked: the texts pass through textOf, and the status through
 * isAccountStatus, before they are relied on.
 */
interface UserInfoResponse {
  displayName?: string
  email?: string
  householdId?: string
  application?: string
  accountStatus?: string
}

/** Gets a new token and reads the account with it. An account that is new to the platform is registered. */
export async function getUserInfo(api: PlatformApi, family: string, isAskedFor?: boolean): Promise<User> {
  const path = vykApi.userInfo(family)
  try {
    // Awaited before getAuthHeaders, so that the headers below are built after the token has been
    // renewed. The claims also tell whether the account is suspended.
    const { claims } = await api.tvInit.get()
    const isSuspended = textOf(claims?.switchedInstanceCause)?.toLowerCase() === 'suspended'
    const headers = api.tvInit.getAuthHeaders()
    // With headers of its own the request bypasses tvInit.send. An answer without a body counts as
    // an empty account, which the checks below then judge.
    const account = (await api.get<UserInfoResponse>(path, { headers, isAskedFor })) ?? {}
    const { accountStatus } = account
    const [displayName, email = '', householdId = '', application = ''] = [
      account.displayName,
      account.email,
      account.householdId,
      account.application,
    ].map(textOf)
    // An answer of only { application: 'PC' } stops here. An empty one passes, but has no status
    // and so fails further down, unless the token says suspended.
    if (!displayName && !email && application) throw new Error('Missing user information')

    const user = new User(displayName || email, email, householdId, application)
    // The token's suspension outranks the status in the answer, even NOT_REGISTERED, so a
    // suspended account is not registered below.
    const status = isSuspended ? AccountStatus.SUSPENDED : accountStatus
    // A missing status is refused like an unknown one. The record is written before the throw,
    // with the account passed through withoutSecrets.
    if (!isAccountStatus(status)) {
      log.error('Unknown account status : ', status)
      VykLoggerService.getInstance().logForUser(
        {
          errorCode: 'VYK-UNKNOWN_STATUS',
          message: 'Unknown account status',
          data: JSON.stringify(withoutSecrets(account)),
          urlOnError: api.addressOf(path),
        },
        user,
      )
      throw new Error('Unknown account status')
    }

    user.status = status
    // Changes the status on this same user object, so the user returned is either REGISTERED or,
    // after a tolerated failure, still NOT_REGISTERED.
    if (status === AccountStatus.NOT_REGISTERED) await registerNewUser(api, user, path)
    else log.info('Cadmo-getUserInfo - User has status : ', status)
    return user
  } catch (error) {
    log.error('Cadmo - getUserInfo ', error)
    checkMaintenanceError(error)
    throw error
  }
}

/** A refused registration does not stop the sign-in: the user can still watch what is on this machine. */
async function registerNewUser(api: PlatformApi, user: User, path: string): Promise<void> {
  log.info('Cadmo-getUserInfo - User is not registered, try to register him')
  try {
    await registerUser(api, user)
    log.info('Cadmo-getUserInfo - User is now registered')
  } catch (error) {
    // These two go on to the catch of getUserInfo and end the sign-in. Any other error is logged
    // here and dropped.
    if (error instanceof AuthenticationError || error instanceof MaintenanceError) throw error
    log.error('Cadmo-getUserInfo - registration has failed, status of user is still NOT_REGISTERED')
    VykLoggerService.getInstance().logForUser(failureRecord(error, api.addressOf(path)), user)
  }
}

/** Registers this terminal for the user's household. */
export async function registerUser(api: PlatformApi, user: User): Promise<void> {
  const path = vykApi.users()
  try {
    const uniqueId = getTerminalUniqueId(user.householdId)
    await api.post(path, { terminalModel: TERMINAL_MODEL, uniqueId }, api.tvInit.getAuthHeaders())
    // Set only once the post has succeeded; a failure goes to the catch, which sets
    // NOT_REGISTERED.
    user.status = AccountStatus.REGISTERED
  } catch (error) {
    // Comes first: if it throws, the status stays as it was and nothing below is logged.
    checkMaintenanceError(error)
    user.status = AccountStatus.NOT_REGISTERED
    log.error('Cadmo - registerUser ', error)
    if (error instanceof HttpFailure && error.response?.data) {
      log.error('Cadmo - registerUser failure details ', withoutSecrets(error.response.data))
    }
    VykLoggerService.getInstance().logForUser(failureRecord(error, api.addressOf(path)), user)
    throw error
  }
}

/**
 * Compares with the values of AccountStatus, so undefined gives false, and a true result lets the
 * caller assign the status without a cast.
 */
function isAccountStatus(status: string | undefined): status is AccountStatus {
  return Object.values<string | undefined>(AccountStatus).includes(status)
}
