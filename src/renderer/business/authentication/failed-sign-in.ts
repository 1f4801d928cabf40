import type { TextKey } from '@/i18n'
import { AuthenticationError, AuthenticationErrorType } from '@/renderer/model/error/AuthenticationError'
import { NetworkError } from '@/renderer/model/error/NetworkError'
import { VodError } from '@/renderer/model/error/VodError'

/** What follows a sign-in that failed. */
export interface SignInFailure {
  /** What the user is told, unless the screen or an earlier message says it. */
  text?: TextKey
  /** The sign-on has to be removed: with it the sign-on page lets the user through, and his sign-in fails again. */
  needsCredentials: boolean
}

/** `isFresh`: the user comes from the sign-on page. Otherwise he may not even have asked to be signed in. */
export function understand(error: unknown, isFresh: boolean): SignInFailure {
  if (error instanceof NetworkError) return { needsCredentials: false }
  if (error instanceof AuthenticationError) {
    const isBlocked = error.details.code === AuthenticationErrorType.AUTHENTICATION_BLOCKED_ACCOUNT
    const hasEnded = isFresh ? 'ERROR_USER_HAVE_BEEN_DISCONNECTED' : undefined
    return { text: isBlocked ? 'AUTHENTICATION_ERROR_BLOCKED_ACCOUNT' : hasEnded, needsCredentials: true }
  }
  const wasShown = error instanceof VodError && error.isCommon
  return { text: wasShown ? undefined : 'INTERNAL_ERROR', needsCredentials: isFresh }
}
