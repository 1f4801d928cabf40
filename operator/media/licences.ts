/**
 * What the licence server decides for a title. `usable` ends at `until` (ms since the epoch), never with null;
 * `no-expiry-known` answers the expiry 0.
 */
export type LicencePolicy =
  | { type: 'usable'; until: number | null }
  | { type: 'expired' }
  | { type: 'no-expiry-known' }
  | { type: 'output-restricted' }
  | { type: 'refused'; status: number; code: number; message: string }

export interface HttpAnswer {
  status: number
  contentType: string
  body: Uint8Array
}

/** Bytes of the service certificate, served as they are. */
export const serviceCertificate: Uint8Array = new Uint8Array()

/** Answers the decryption module's message: the body of a licence POST, unchanged. */
export function answerLicence(message: Uint8Array, policy: LicencePolicy): HttpAnswer {
  throw new Error(`No licence for ${message.length} bytes and ${policy.type} yet`)
}
