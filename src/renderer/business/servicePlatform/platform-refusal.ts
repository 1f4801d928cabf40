/** The body of an answer by which the platform refuses a request. */
export interface PlatformRefusal {
  /** The platform's own code, beside the HTTP status. */
  code?: number
  message?: string
  description?: string
}

export function refusalOf(body: unknown): PlatformRefusal {
  return typeof body === 'object' && body !== null ? body : {}
}
