/** What becomes of an address to which the main window's page wants to go. */
export type Destination = 'window' | 'browser' | 'nowhere'

/** Only the application's own pages and those of this machine may take the window's place. */
export function destinationOf(address: string, ownAddress: string): Destination {
  const target = parse(address)
  if (!target || !['http:', 'https:'].includes(target.protocol)) return 'nowhere'
  const own = target.hostname === 'localhost' || target.origin === parse(ownAddress)?.origin
  return own ? 'window' : 'browser'
}

const parse = (address: string) => (URL.canParse(address) ? new URL(address) : undefined)
