import type { Configuration } from '@/configuration'
import { http, jsonOf, type HttpRequest } from '@/renderer/business/http/HttpClient'
import { HttpFailure, type HttpResponse } from '@/renderer/business/http/HttpFailure'
import { disconnected } from '@/renderer/model/error/AuthenticationError'
import { TvInitError } from '@/renderer/model/error/TvInitError'
import { GivenUp } from '@/renderer/utils/given-up'

export interface TvTokenResponse {
  token?: string
  claims?: {
    /** "suspended" closes the account, whatever its status says. */
    switchedInstanceCause?: string
  }
}

/** Failures of requests for which no valid token could be had. */
const withoutToken = new WeakSet<object>()

/** Such a failure can't be reported to the platform's log, since the report would need a token, too. */
export const isForLackOfToken = (error: unknown): boolean => withoutToken.has(error as object)

/**
 * Keeps the platform token, by which the content and playback services recognise the signed-in user. The next user gets
 * a `TvInit` of his own.
 */
export class TvInit {
  private token = ''
  private readonly life = new AbortController()
  /** Aborts the user's requests when he leaves. */
  readonly signal = this.life.signal

  constructor(private readonly config: NonNullable<Configuration['TVINIT']>) {}

  end(): void {
    this.life.abort(new GivenUp())
  }

  /** Exchanges the sign-on cookie for a new token, and keeps it. Ends with the user unless told otherwise. */
  async get({ signal }: Pick<HttpRequest, 'signal'> = this): Promise<TvTokenResponse> {
    const { URL, ORIGINID } = this.config
    const url = `${URL}?rightNature=NATIVE&originId=${ORIGINID}&rightType=INTERNET`
    const request = { url, withCredentials: true, signal }
    const answer = jsonOf<TvTokenResponse>(await http.send(request).catch(understand)) ?? {}
    if (answer.token) this.token = answer.token
    return answer
  }

  async renewTvToken(until: Pick<HttpRequest, 'signal'> = this): Promise<string> {
    const { token } = await this.get(until)
    // Without a token the next request would look like that of somebody who has signed out.
    if (!token) throw new Error('The answer holds no token')
    return token
  }

  get tvToken(): string {
    return this.token
  }

  getAuthHeaders(): Record<string, string> {
    return this.token ? { tv_token: `Bearer ${this.token}` } : {}
  }

  /**
   * Sends a request with the token. When that has expired, it is renewed and the request sent once more. Requests that
   * meet an expired token together each renew it: any of the new tokens is valid.
   */
  send(request: HttpRequest): Promise<HttpResponse> {
    return this.sendWithToken({ ...request, signal: this.signal })
  }

  /** Like `send`, but the request goes on when the user leaves. */
  report(request: HttpRequest): Promise<HttpResponse> {
    return this.sendWithToken(request)
  }

  private async sendWithToken(request: HttpRequest): Promise<HttpResponse> {
    const attempt = () => http.send({ ...request, headers: this.getAuthHeaders() })
    try {
      return await attempt()
    } catch (error) {
      if (!(error instanceof TvInitError)) throw error
    }
    await this.renewTvToken(request).catch(endForLackOfToken)
    return attempt().catch((error: unknown) =>
      error instanceof TvInitError ? endForLackOfToken(disconnected()) : Promise.reject(error),
    )
  }
}

/** The service gives a token to everybody with a valid sign-on: status 401 means that the sign-on has ended. */
function understand(error: unknown): never {
  throw error instanceof HttpFailure && error.response?.status === 401 ? disconnected() : error
}

function endForLackOfToken(error: Error): never {
  withoutToken.add(error)
  throw error
}
