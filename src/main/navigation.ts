import type { Configuration } from '@/configuration'

/** What becomes of an address to which the main window's page wants to go. */
export type Destination = 'window' | 'browser' | 'nowhere'

/** Only the application's own pages and those of this machine may take the window's place. */
export function destinationOf(
  address: string,
  pageOrigin: string,
  operatorHosts: ReadonlySet<string>,
): Destination {
  const target = URL.canParse(address) ? new URL(address) : undefined
  if (!target || !['http:', 'https:'].includes(target.protocol)) return 'nowhere'
  const isLocal = target.hostname === 'localhost' && !operatorHosts.has(target.host)
  return isLocal || target.origin === pageOrigin ? 'window' : 'browser'
}

/** Hosts and ports of all addresses in the configuration: the operator's services can run on this machine, too. */
export function operatorHosts(config: Configuration): ReadonlySet<string> {
  const settings = Object.values(config).flatMap((section) => Object.values(section) as unknown[])
  return new Set(settings.flatMap((value) => (isAddress(value) ? [new URL(value).host] : [])))
}

const isAddress = (value: unknown): value is string => typeof value === 'string' && URL.canParse(value)
