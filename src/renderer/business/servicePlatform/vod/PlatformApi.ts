import { http, jsonOf, type HttpRequest } from '@/renderer/business/http/HttpClient'
import type { HttpResponse } from '@/renderer/business/http/HttpFailure'
import type { TvInit } from '../tvinit/TvInit'

interface GetOptions<Answer> extends Pick<HttpRequest, 'headers' | 'timeLimit' | 'isAskedFor'> {
  onLate?(answer: Answer | undefined): void
}

/**
 * One of the platform's services. Requests carry the signed-in user's token, which is renewed when it has expired. A
 * request with `headers` of its own is sent with these alone.
 */
export class PlatformApi {
  constructor(
    private readonly baseUrl: string,
    readonly tvInit: TvInit,
  ) {}

  addressOf(path: string): string {
    return `${this.baseUrl}/${path}`
  }

  /** The answer's body, if it has one. `onLate` gets that of an answer that came too late, or in a maintenance. */
  async get<Answer extends object>(
    path: string,
    { onLate, ...options }: GetOptions<Answer> = {},
  ): Promise<Answer | undefined> {
    const late = onLate && ((response: HttpResponse) => onLate(jsonOf<Answer>(response)))
    return jsonOf<Answer>(await this.send({ ...options, url: this.addressOf(path), onLate: late }))
  }

  async post(path: string, body: object, headers?: HttpRequest['headers']): Promise<void> {
    await this.send({ ...this.posting(path, body), headers })
  }

  /** Posts what is to arrive even if the user leaves meanwhile, or has left. */
  async report(path: string, body: object): Promise<void> {
    await this.tvInit.report(this.posting(path, body))
  }

  private posting(path: string, body: object): HttpRequest {
    return { method: 'POST', url: this.addressOf(path), body, withCredentials: true }
  }

  private send(request: HttpRequest): Promise<HttpResponse> {
    return request.headers ? http.send({ ...request, signal: this.tvInit.signal }) : this.tvInit.send(request)
  }
}
