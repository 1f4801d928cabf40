/** What only the operator can give. Without it addresses stay as they are and streams have no certificate. */

export interface Operator {
  /** Starts of the platform's addresses, each with its place behind the reverse proxy. The order counts. */
  proxyMappings: readonly (readonly [address: string, proxied: string])[]
  /** For the sign-on cookie that is passed on. */
  cookieDomain: string
  WidevineProductionCertificate: Uint8Array
  WidevineStagingCertificate: Uint8Array
  FairplayCertiticate: Uint8Array
}

export const operator: Operator = {
  proxyMappings: [],
  cookieDomain: '',
  WidevineProductionCertificate: new Uint8Array(),
  WidevineStagingCertificate: new Uint8Array(),
  FairplayCertiticate: new Uint8Array(),
}

/** Call it before the first `createStream`. */
export function useOperator(given: Partial<Operator>): void {
  Object.assign(operator, given)
}

export function applyProxyMapping(address: string): string {
  return operator.proxyMappings.reduce((mapped, [from, to]) => mapped.replace(from, () => to), address)
}
