import type { Browser } from './Browser'
import { APP_ORIGIN } from '../protocol'

/** Permissions of the application's own pages. Other pages get none for which the browser would ask the user. */
const ownPermissions = [
  // On a full disk the browser would otherwise clear the pages' databases, and the licences of the films with them.
  'persistent-storage',
  'notifications',
  // For the fragment server on this machine and an operator in the local network. Earlier browsers know only the last
  // name, which covers both.
  'loopback-network',
  'local-network',
  'local-network-access',
]

/** Settles what pages may do, so that none asks the user. Choosers of devices and files are settled in the profile. */
export async function setPermissions(
  { connection }: Browser,
  onFailure: (error: unknown) => void,
): Promise<void> {
  const settings = [
    // Refuses every permission, also those that later browsers add. The settings below make the exceptions.
    connection.send('Browser.grantPermissions', { permissions: [] }),
    // On some systems the decryption module needs this permission to identify the machine. Others do not know it.
    connection
      .send('Browser.grantPermissions', { permissions: ['protectedMediaIdentifier'], origin: APP_ORIGIN })
      .catch(() => undefined),
    ...ownPermissions.map((name) =>
      connection.send('Browser.setPermission', {
        permission: { name },
        setting: 'granted',
        origin: APP_ORIGIN,
      }),
    ),
    // Otherwise a page could save files into the user's folder without a click.
    connection.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
  ]
  await Promise.all(settings.map((setting) => setting.catch(onFailure)))
}
