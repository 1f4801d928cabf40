import type { Protocol } from 'devtools-protocol'

/** Where an answer sends the page on to. */
export function redirectOf({
  responseStatusCode = 0,
  responseHeaders = [],
  request,
}: Protocol.Fetch.RequestPausedEvent): URL | undefined {
  if (responseStatusCode < 300 || responseStatusCode > 399) return undefined
  const location = responseHeaders.find(({ name }) => name.toLowerCase() === 'location')?.value
  return location && URL.canParse(location, request.url) ? new URL(location, request.url) : undefined
}
