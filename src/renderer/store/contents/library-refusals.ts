import type { TextKey } from '@/i18n'
import { VodError, VodErrorType } from '@/renderer/model/error/VodError'

/** What the user is told when the platform does not give him his library. */
export interface Refusal {
  /** Shown one after the other in one message, as markup; nothing is shown without one. */
  texts: readonly TextKey[]
  /** An error of the application's, or a warning. */
  isError?: boolean
  /** What to do once he has closed the message. */
  next?: 'leaveCountry' | 'register' | 'goOffline'
}

const refusals: { [Code in number | string]?: Refusal } = {
  [VodErrorType.GEOBLOCKING_ERROR]: {
    texts: ['USER_NOT_IN_ALLOWED_COUNTRY'],
    isError: true,
    next: 'leaveCountry',
  },
  [VodErrorType.NOT_SUPPORTED_USER]: { texts: ['ERROR_NOT_ELLIGIBLE', 'DIGITAL_COPY_ONLY_MESSAGE'] },
  [VodErrorType.USER_NOT_FOUND]: {
    texts: ['ERROR_NOT_REGISTERED', 'DIGITAL_COPY_ONLY_MESSAGE'],
    next: 'register',
  },
}

/** For all failures but a lost session and a maintenance, which the whole window is told of. */
export function refusalOf(error: unknown): Refusal {
  if (!(error instanceof VodError)) return { texts: ['ERROR_GET_ALL_VIDEO'], next: 'goOffline' }
  return refusals[error.details.code ?? ''] ?? { texts: [], next: 'goOffline' }
}
