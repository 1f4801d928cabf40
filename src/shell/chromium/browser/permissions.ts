import type { Browser } from './Browser'
import { APP_ORIGIN } from '../protocol'

const ownPages = { setting: 'granted', origin: APP_ORIGIN } as const

/** Later rows overrule earlier ones. */
const permissions = [
  // On a full disk the browser would otherwise clear the pages' databases, and the licences of the films with them.
  { name: 'persistent-storage', ...ownPages },
  { name: 'notifications', ...ownPages },
  // The fragment server, and whatever else listens on this machine.
  { name: 'loopback-network', setting: 'denied' },
  { name: 'loopback-network', ...ownPages },
] as const

/** Settles what pages may do, so that none asks the user. */
export async function setPermissions(
  { connection }: Browser,
  onFailure: (error: unknown) => void,
): Promise<void> {
  const settings = [
    ...permissions.map(({ name, ...rule }) =>
      connection.send('Browser.setPermission', { permission: { name }, ...rule }),
    ),
    // A page needs no click to save a file into the user's folder.
    connection.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
  ]
  await Promise.all(settings.map((setting) => setting.catch(onFailure)))
}
