import type { Browser } from './Browser'
import { APP_ORIGIN } from '../protocol'

/** What the application's own pages may do; other pages may do nothing of what the browser would ask about. */
const ownPermissions = [
  // On a full disk the browser would otherwise clear the pages' databases, and the licences of the films with them.
  'persistent-storage',
  'notifications',
  // The fragment server, and an operator in the same house. Earlier browsers have one name for both.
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
    // Refuses all that it does not name, also what later browsers add. What follows overrules it.
    connection.send('Browser.grantPermissions', { permissions: [] }),
    // Some systems let the decryption module know the machine only with this one; the others do not have it.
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
    // A page needs no click to save a file into the user's folder.
    connection.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
  ]
  await Promise.all(settings.map((setting) => setting.catch(onFailure)))
}
