import { causeOf, EngineError } from '../errors'

export interface LicenceRequest {
  headers: Record<string, string>
  body: BufferSource
  allowCrossSiteCredentials: boolean
}

/** Posts a message of the decryption module as it is. What the server says in a refusal stays out of the error. */
export async function postLicenceRequest(
  address: string,
  request: LicenceRequest,
  signal?: AbortSignal,
): Promise<ArrayBuffer> {
  const { headers, body, allowCrossSiteCredentials } = request
  const credentials = allowCrossSiteCredentials ? 'include' : 'same-origin'
  let answer: Response
  try {
    answer = await fetch(address, { method: 'POST', headers, body, credentials, signal })
    if (answer.ok) return await answer.arrayBuffer()
  } catch (error) {
    throw new EngineError(6007, `The licence server does not answer. ${causeOf(error)}`)
  }
  throw new EngineError(6007, `The licence server refuses with the HTTP status ${answer.status}`, {
    status: answer.status,
  })
}
