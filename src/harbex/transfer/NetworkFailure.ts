/**
 * Codes that begin with "net::" end a request for good ("net::ERR_CONNECTION_REFUSED"); all others (`ETIMEDOUT`,
 * `ENOTFOUND`, `ECONNRESET`) are passing troubles of the line, worth another try.
 */
export class NetworkFailure extends Error {
  constructor(
    readonly code: string,
    cause?: unknown,
  ) {
    super(code, { cause })
    this.name = 'NetworkFailure'
  }

  get isFinal(): boolean {
    return this.code.startsWith('net::')
  }
}
