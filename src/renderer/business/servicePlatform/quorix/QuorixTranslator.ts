import type { Configuration } from '@/configuration'
import { http } from '@/renderer/business/http/HttpClient'
import { HttpFailure } from '@/renderer/business/http/HttpFailure'
import { callShell } from '@/renderer/business/remote/RemoteService'
import { AuthenticationError, AuthenticationErrorType } from '@/renderer/model/error/AuthenticationError'
import { ErrorType, JexError } from '@/renderer/model/error/JexError'
import { NetworkError, NetworkErrorType } from '@/renderer/model/error/NetworkError'
import { log } from '@/renderer/utils/log'
import { failureText } from '../logger/VykLogRecord'
import { QuorixResponseParser } from './QuorixResponseParser'

/** The operator's code at the sign-on service. */
const OPERATOR_CODE = 'XYZ'

/** Milliseconds that a user who signs out waits for the service. */
const LOGOUT_LIMIT = 3000
/** Milliseconds that the service has to end its cookies itself. By then the request has been sent, with the cookies. */
const LOGOUT_PATIENCE = 500

/** By the service's code in a refusal with status 403. */
const refusals = new Map<string, AuthenticationErrorType>([
  ['1000', AuthenticationErrorType.AUTHENTICATION_WRONG_CREDENTIALS],
  ['221', AuthenticationErrorType.AUTHENTICATION_BLOCKED_ACCOUNT],
])

/**
 * The operator's sign-on service. The user signs on at the service's page, in a separate window; the main window shares
 * the cookie that he gets there.
 */
export class QuorixTranslator {
  constructor(public quorixConfig: NonNullable<Configuration['QUORIX']>) {}

  /** Resolves when the user's sign-on is valid. */
  async authenticateImpl(): Promise<true> {
    const { URL, SERVICE } = this.quorixConfig
    return this.sendAuthRequest(
      `${URL}/?serv=${SERVICE}&info=sau&drelm-cooses&drelm-mco=MCO=${OPERATOR_CODE}`,
    )
  }

  /** Ends the sign-on. Whatever the service answers, the next sign-in needs the user's credentials. */
  async logout(): Promise<void> {
    const { LOGOUT: url = '' } = this.quorixConfig
    const isEnded = callShell('session.acceptCookies', url)
      .then(() => http.send({ url, withCredentials: true, stopAtRedirect: true, timeLimit: LOGOUT_LIMIT }))
      .then(
        () => true,
        (error: unknown) => {
          log.warn('QuorixTranslator.logout - ', failureText(error))
          return false
        },
      )
    const isLate = new Promise<false>((resolve) => setTimeout(resolve, LOGOUT_PATIENCE, false))
    if (!(await Promise.race([isEnded, isLate]))) await this.forgetSignOn()
    // The caller must wait for the answer: if it came after the next sign-on, it would end that one.
    await isEnded
  }

  /** Removes the service's cookies: with them the sign-on page lets the user through without asking for credentials. */
  async forgetSignOn(): Promise<void> {
    await callShell('session.removeCookies', this.quorixConfig.LOGOUT ?? '')
  }

  private async sendAuthRequest(url: string): Promise<true> {
    try {
      const { data } = await http.send({ url, withCredentials: true, responseType: 'text' })
      if (!new QuorixResponseParser().parse(String(data))) throw new Error('error parsing response')
      return true
    } catch (error) {
      log.error('QuorixTranslator.sendAuthRequest - ', failureText(error))
      throw toSignOnError(error as Error)
    }
  }
}

function toSignOnError(error: Error): JexError {
  const { message } = error
  const response = error instanceof HttpFailure ? error.response : undefined
  if (response) {
    const { status: httpStatus, data } = response
    const refusal = new QuorixResponseParser().parseError(String(data))
    const code = httpStatus === 403 ? refusals.get(refusal.code) : undefined
    return code
      ? new AuthenticationError({ httpStatus, message: refusal.message, code })
      : new JexError(ErrorType.AUTHENTICATION, { httpStatus, ...refusal })
  }
  return message === 'Network Error'
    ? new NetworkError({ message, code: NetworkErrorType.NETWORK_ERROR_NO_INTERNET })
    : new JexError(ErrorType.INTERNAL, { message })
}
