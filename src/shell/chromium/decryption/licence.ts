/** The texts that the stand-in exchanges with a licence server. */

export type KeyStatus = 'usable' | 'expired' | 'output-restricted'

export interface ContentKey {
  /** 32 hex digits, as is `key`. */
  id: string
  key: string
  status: KeyStatus
}

export interface Licence {
  keys: ContentKey[]
  /** Milliseconds since the epoch; 0 when the server does not know the end, null when there is none. */
  expires: number | null
}

export type LicenceMessage = { type: 'certificate' } | { type: 'licence'; keyIds: string[] }

export function writeMessage(message: LicenceMessage): ArrayBuffer {
  return new TextEncoder().encode(JSON.stringify({ version: 1, ...message })).buffer
}

/** Throws a `TypeError` when the answer is no licence. */
export function readLicence(answer: BufferSource): Licence {
  let licence: unknown
  try {
    licence = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(answer))
  } catch {
    throw new TypeError('The licence is not readable')
  }
  if (!isLicence(licence)) throw new TypeError('The licence is not of version 1')
  return licence
}

const statuses = ['usable', 'expired', 'output-restricted']
const isHexKey = (value: unknown) => typeof value === 'string' && /^[0-9a-f]{32}$/.test(value)

function isLicence(value: unknown): value is Licence {
  if (typeof value !== 'object' || value === null) return false
  const { version, keys, expires } = value as Record<string, unknown>
  return (
    version === 1 &&
    (expires === null || (typeof expires === 'number' && expires >= 0)) &&
    Array.isArray(keys) &&
    keys.length > 0 &&
    keys.every(({ id, key, status }) => isHexKey(id) && isHexKey(key) && statuses.includes(status))
  )
}
