/** What becomes of an address to which the main window's page wants to go. */
export type Destination = 'window' | 'browser' | 'nowhere'

/** Only the application's own pages and those of this machine may take the window's place. */
export function destinationOf(address: string, pageOrigin: string): Destination {
  const target = URL.canParse(address) ? new URL(address) : undefined
  if (!target || !['http:', 'https:'].includes(target.protocol)) return 'nowhere'
  const own = target.hostname === 'localhost' || target.origin === pageOrigin
  return own ? 'window' : 'browser'
}
