import tls, { type SecureContext } from 'node:tls'

/**
 * With the authorities that only the system trusts, such as a virus scanner's or a company's. Node.js can read them
 * since version 22.15.
 */
export function systemTrust(): SecureContext | undefined {
  const { getCACertificates: list } = tls as { getCACertificates?: (of: 'default' | 'system') => string[] }
  return list && tls.createSecureContext({ ca: [...list('default'), ...list('system')] })
}
