import { withoutSecrets } from '@/renderer/model/error/without-secrets'
import type { HttpResponse } from './HttpClient'

/** A request that failed: with an answer of another status than 200 to 299, or without one ("Network Error"). */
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
