/**
 * Licences for the protected films, in a format shared with the decryption module that stands in for Widevine.
 *
 * The module's message, the body of a POST, is one of these JSON texts:
 *   {"type":"licence","version":1,"keyIds":["<32 hex digits>", ...]}
 *   {"type":"certificate","version":1}                 answered by the bytes of the service certificate
 *
 * The answer to the first:
 *   {"version":1,"keys":[{"id":"<32 hex>","key":"<32 hex>","status":"usable"|"expired"|"output-restricted"}],
 *    "expires":<ms since the epoch> | 0 | null}         null: without end
 *
 * A key id may come with its first three groups byte-swapped, as a little-endian GUID. The answer always names the key
 * as the fragments do. A refusal is an HTTP status of 400 or more with a platform error body.
 */
import { keyOf, titleKeyId } from './keys'

export type LicencePolicy =
  /** Ends at `until`, in ms since the epoch; null: never. 0 is sent as it is: an end that the module does not know. */
  | { type: 'usable'; until: number | null }
  /** All keys ended at `since`, in ms since the epoch. */
  | { type: 'expired'; since: number }
  | { type: 'output-restricted' }
  | { type: 'refused'; status: number; code: number; message: string }

export interface HttpAnswer {
  status: number
  contentType: string
  body: Uint8Array
}

/** Bytes of the service certificate, served as they are. */
export const serviceCertificate: Uint8Array = Buffer.from('Ciravel sample service certificate 1\n')

type Message = { type: 'certificate' } | { type: 'licence'; keyIds: string[] }

function readMessage(bytes: Uint8Array): Message | null {
  let message: unknown
  try {
    message = JSON.parse(Buffer.from(bytes).toString('utf8'))
  } catch {
    return null
  }
  if (typeof message !== 'object' || message === null) return null
  const { type, version, keyIds } = message as Record<string, unknown>
  if (version !== 1) return null
  if (type === 'certificate') return { type }
  if (type !== 'licence' || !Array.isArray(keyIds) || keyIds.length === 0) return null
  return keyIds.every((id) => typeof id === 'string' && /^[0-9a-f]{32}$/i.test(id)) ? { type, keyIds } : null
}

const json = (status: number, value: unknown): HttpAnswer => ({
  status,
  contentType: 'application/json',
  body: Buffer.from(JSON.stringify(value)),
})
const refuse = (status: number, code: number, message: string) =>
  json(status, { code, message, description: message })

/** Answers the decryption module's message: the body of a licence POST, unchanged. */
export function answerLicence(message: Uint8Array, policy: LicencePolicy): HttpAnswer {
  const asked = readMessage(message)
  if (!asked) return refuse(400, 1, 'Not a licence request')
  if (asked.type === 'certificate') {
    return { status: 200, contentType: 'application/octet-stream', body: serviceCertificate }
  }
  if (policy.type === 'refused') return refuse(policy.status, policy.code, policy.message)

  const ids = asked.keyIds.map((id) => titleKeyId(id.toLowerCase()))
  if (ids.includes(null)) return refuse(404, 60, 'Unknown key')
  const keys = [...new Set(ids)].filter((id) => id !== null)
  return json(200, {
    version: 1,
    keys: keys.map((id) => ({ id, key: keyOf(id).toString('hex'), status: policy.type })),
    expires: policy.type === 'usable' ? policy.until : policy.type === 'expired' ? policy.since : null,
  })
}
