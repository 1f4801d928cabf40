import { withoutSecrets } from '@/renderer/model/error/without-secrets'

export interface HttpResponse {
  /** The address of the request. */
  url: string
  status: number
  /** Names in lower case. */
  headers: Record<string, string>
  /** Nothing when the answer has no body. */
  data?: unknown
}

/** A request that failed: its answer had a status outside 200 to 299, or there was no answer ("Network Error"). */
export class HttpFailure extends Error {
  constructor(
    message: string,
    /** The address of the request. */
    readonly url: string,
    readonly response?: HttpResponse,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }

  toJSON(): { message: string; url: string; response?: HttpResponse } {
    return withoutSecrets({ message: this.message, url: this.url, response: this.response })
  }
}
