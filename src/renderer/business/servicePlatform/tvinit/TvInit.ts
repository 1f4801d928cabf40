import type { Configuration } from '@/configuration'
import { http } from '@/renderer/business/http/HttpClient'
import { TvInitError } from '@/renderer/model/error/TvInitError'
import { disconnected } from '../vod/platform-errors'

export interface TvTokenResponse {
  token?: string
  claims?: {
    /** "suspended" closes the account, whatever its status says. */
    switchedInstanceCause?: string
  }
}

/** Keeps the platform token, by which the content and playback services recognise the signed-in user. */
export class TvInit {
  private token = ''

  constructor(private readonly config: NonNullable<Configuration['TVINIT']>) {}

  /** Exchanges the sign-on cookie for a new token, and keeps it. */
  async get(): Promise<TvTokenResponse> {
    const { URL, ORIGINID } = this.config
    const url = `${URL}?rightNature=NATIVE&originId=${ORIGINID}&rightType=INTERNET`
    const { data } = await http.send({ url, withCredentials: true })
    const answer = (data ?? {}) as TvTokenResponse
    this.token = answer.token ?? ''
    return answer
  }

  async renewTvToken(): Promise<string> {
    await this.get()
    return this.token
  }

  get tvToken(): string {
    return this.token
  }

  getAuthHeaders(): Record<string, string> {
    return this.token ? { tv_token: `Bearer ${this.token}` } : {}
  }

  /**
   * Makes a call of the platform. When it fails because the token has expired, the token is renewed and the call made
   * once more. Calls that meet an expired token together each renew it: any of the new tokens is valid.
   */
  async withValidToken<Result>(call: () => Promise<Result>): Promise<Result> {
    try {
      return await call()
    } catch (error) {
      if (!(error instanceof TvInitError)) throw error
    }
    await this.renewTvToken()
    try {
      return await call()
    } catch (error) {
      throw error instanceof TvInitError ? disconnected() : error
    }
  }
}
