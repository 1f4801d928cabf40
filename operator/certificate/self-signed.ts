/*
 * Builds an X.509 certificate by hand from DER pieces. The body is put together first, signed with
 * a new key, then wrapped with the algorithm and the signature and written as PEM. Nothing is
 * stored here, so both returned texts are the caller's to keep.
 */
import { generateKeyPairSync, randomBytes, sign } from 'node:crypto'
import { bits, identifier, integer, octets, sequence, set, tagged, taggedValue, time, utf8, yes } from './der'

const day = 86_400_000
/** Browsers refuse certificates that are valid for longer. */
const validDays = 397

const ecdsaWithSha256 = sequence(identifier('1.2.840.10045.4.3.2'))

/** A new key and its certificate for this machine's loopback names, both as PEM texts. */
export function makeCertificate(now = Date.now()): { key: string; cert: string } {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
  const name = sequence(set(sequence(identifier('2.5.4.3'), utf8('Services locaux de l’opérateur'))))
  const serial = randomBytes(16)
  // Sets the top two bits to 01, so that the number is positive and its first byte is not zero:
  // 0xff becomes 0x7f, 0x00 becomes 0x40.
  serial[0] = 0x40 | (serial[0]! & 0x3f)

  const alternativeNames = sequence(
    taggedValue(2, Buffer.from('localhost')),
    taggedValue(7, Buffer.from([127, 0, 0, 1])),
    taggedValue(7, Buffer.from([...new Uint8Array(15), 1])),
  )
  const extension = (id: string, content: Buffer) => sequence(identifier(id), octets(content))
  const criticalExtension = (id: string, content: Buffer) => sequence(identifier(id), yes(), octets(content))

  // X.509 fixes this order. The name stands twice, as issuer and as subject, since the certificate
  // signs itself. Validity begins a day back, for clocks that lag, and ends 396 days ahead: 397 in
  // all.
  const body = sequence(
    tagged(0, integer(Buffer.from([2]))),
    integer(serial),
    ecdsaWithSha256,
    name,
    sequence(time(new Date(now - day)), time(new Date(now + (validDays - 1) * day))),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    tagged(
      3,
      sequence(
        // This certificate is no authority: whoever trusts it trusts no other certificate that its key has signed.
        criticalExtension('2.5.29.19', sequence()),
        criticalExtension('2.5.29.15', bits(Buffer.from([0x80]), 7)),
        extension('2.5.29.37', sequence(identifier('1.3.6.1.5.5.7.3.1'))),
        extension('2.5.29.17', alternativeNames),
      ),
    ),
  )
  const certificate = sequence(body, ecdsaWithSha256, bits(sign('sha256', body, privateKey)))
  return { key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(), cert: pem(certificate) }
}

function pem(certificate: Buffer): string {
  const lines = certificate.toString('base64').match(/.{1,64}/g)!
  return ['-----BEGIN CERTIFICATE-----', ...lines, '-----END CERTIFICATE-----', ''].join('\n')
}
