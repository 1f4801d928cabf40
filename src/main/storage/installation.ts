/*
 * Looks for the former product first, because the identifier found there becomes the seed of this
 * installation's own.
 */
import type { Configuration } from '@/configuration'
import type { Logger } from '@/log'
import type { Shell } from '@/shell/types'
import { JexUniqueId } from './JexUniqueId'
import { V1MigrationService } from './V1MigrationService'

/** This installation's identifier, and whether the previous product generation left videos beside it. */
export async function identifyInstallation(
  { app, system }: Pick<Shell, 'app' | 'system'>,
  config: Configuration,
  log: Logger,
): Promise<{ jexId: string; jexV1Videos: boolean | undefined }> {
  const former = new V1MigrationService(
    {
      system,
      appData: app.getPath('appData'),
      localAppData: process.env['LOCALAPPDATA'],
      directory: config.V1?.DIRECTORY,
    },
    log,
  )
  // Undefined means no former product; false means that it was there, but without videos or with a
  // folder that could not be read.
  const jexV1Videos = former.isInstalled() ? former.hasVideos() : undefined
  if (jexV1Videos !== undefined) log.info('JEX v1 detected videos :', jexV1Videos)
  // The seed counts only while no whole "jexid" is kept; an empty one leads to a random
  // identifier. `userData` is asked for at this moment, so a platform's own folder has to be set
  // before the call.
  return {
    jexId: new JexUniqueId(app.getPath('userData'), await former.getUid(), log).getUniqueId(),
    jexV1Videos,
  }
}
