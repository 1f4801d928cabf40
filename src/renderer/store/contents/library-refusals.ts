import { AccountStatus } from '@/constants'
import type { TextKey } from '@/i18n'
import type { User } from '@/renderer/model/authentication/User'
import { VodError, VodErrorType } from '@/renderer/model/error/VodError'

/** What the user is told when the platform does not give him his library. */
export interface Refusal {
  /** Shown one after the other in one message, as markup; nothing is shown without one. */
  texts: readonly TextKey[]
  /** Shown as an error, otherwise as a warning. */
  isError?: boolean
  /** What to do once he has closed the message. */
  next?: 'leaveCountry' | 'register' | 'goOffline'
}

const notEligible = ['ERROR_NOT_ELLIGIBLE', 'DIGITAL_COPY_ONLY_MESSAGE'] as const
const notRegistered = ['ERROR_NOT_REGISTERED', 'DIGITAL_COPY_ONLY_MESSAGE'] as const
const outOfCountry = ['USER_NOT_IN_ALLOWED_COUNTRY'] as const

const refusals: { [Code in number | string]?: Refusal } = {
  [VodErrorType.GEOBLOCKING_ERROR]: {
    texts: outOfCountry,
    isError: true,
    next: 'leaveCountry',
  },
  [VodErrorType.NOT_SUPPORTED_USER]: { texts: notEligible },
  [VodErrorType.USER_NOT_FOUND]: { texts: notRegistered, next: 'register' },
}

/** Not for a lost session or a maintenance, which `announce` tells the whole window. */
export function refusalOf(error: unknown): Refusal {
  const unknown: Refusal = { texts: ['ERROR_GET_ALL_VIDEO'], next: 'goOffline' }
  if (!(error instanceof VodError)) return unknown
  return error.isCommon ? { ...unknown, texts: [] } : (refusals[error.details.code ?? ''] ?? unknown)
}

const restrictions: Record<AccountStatus, readonly TextKey[]> = {
  [AccountStatus.REGISTERED]: [],
  [AccountStatus.NOT_ELIGIBLE]: notEligible,
  [AccountStatus.NOT_REGISTERED]: notRegistered,
  [AccountStatus.SUSPENDED]: ['USER_SUSPENDED'],
}

/** Why the platform is not even asked for the library of this user. */
export function restrictionsOf({ status, inAllowedCountry }: User): readonly TextKey[] {
  const texts = restrictions[status]
  return texts.length || inAllowedCountry ? texts : outOfCountry
}
