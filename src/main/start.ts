import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Configuration } from '@/configuration'
import { i18n } from '@/i18n'
import type { Logger } from '@/log'
import { removeDirSync } from '@/remove-dir'
import type { Shell } from '@/shell/types'
import type { DownloadBackEnd } from './download-back-end'
import { LogFile } from './LogFile'
import { MainApplication, type Outfit } from './MainApplication'
import { keepReserve, releaseReserve } from './storage/disk-reserve'
import { loadConfig } from './storage/JexConfig'
import { Store } from './storage/Store'

/**
 * Brings the application up to its main window. Ends it when another instance runs, which then has this start's
 * arguments, when there is no usable configuration, or when no window can be opened.
 */
export async function start(
  shell: Shell,
  parts: Pick<Outfit, 'startedAt' | 'pages'> & {
    loadDownloadBackEnd: () => Promise<DownloadBackEnd>
    /** Subscribes to the errors that nothing has caught; the process goes on after them. */
    onUncaught: (report: (error: unknown) => void) => void
  },
): Promise<void> {
  const { app } = shell
  const isFirst = await app.requestSingleInstanceLock().catch((error: unknown) => refuse(shell, error))
  if (isFirst === undefined) return
  if (!isFirst) {
    console.log(
      `${app.name} runs already: its window comes to the front. To start this one instead, end it first.`,
    )
    app.exit(0)
    return
  }
  // All platforms of one machine share the log and the preferences; everything else lies in a platform's own folder.
  const userData = app.getPath('userData')
  const isDiskFull = releaseReserve(userData)

  const logFile = new LogFile(join(userData, 'log.txt'))
  const log = logFile.logger
  i18n.useLog(log)
  app.on('failure', (sentence, error) => log.warn(sentence, error))
  parts.onUncaught((error) => log.error('Uncaught exception:', error))
  log.info(`======== ${parts.startedAt.getTime()} ========`)
  log.info(`Welcome to ${i18n.t('APP_TITLE')} ${app.version} production`)
  log.info('Logs are located in', logFile.path)

  const store = new Store(join(userData, 'wnx-prefs.json'), log)
  const config = await usableConfig(shell, log)
  if (!config) {
    app.exit(1)
    return
  }
  i18n.useOperator(config.LINK?.VOD_LINK)
  logFile.keepOut(config.STATS?.USER_GID_URL)
  log.info(`Config is : \r\n${JSON.stringify(config, withoutUserAddress, '\t')}`)
  log.info('Current working directory', process.cwd())

  if (config.APP.PLATFORM) app.setPath('userData', `${userData}-${config.APP.PLATFORM}`)
  app.setUserModelId(config.APP.APPID)
  // The browser takes the longest to start: whatever else there is to do or to load is done meanwhile.
  const ready = app.whenReady()
  ready.catch(() => undefined)
  try {
    const downloadBackEnd = await parts.loadDownloadBackEnd()
    await ready
    const outfit = { ...parts, shell, logFile, store, config, downloadBackEnd, isDiskFull }
    const application = new MainApplication(outfit)
    application.openLink(app.argv)
    await application.onReady()
    await keepReserve(userData)
    if (!(await app.setAsDefaultProtocolClient(config.APP.SCHEME))) {
      log.warn(`The system does not hand over links of the scheme "${config.APP.SCHEME}"`)
    }
  } catch (error) {
    log.error('The application cannot start:', error)
    app.exit(1)
  }
}

/**
 * Ends a start that can't use the user's folder: another user owns it, its disk takes no files, or an instance that no
 * longer answers holds it. The browser shows the message from a folder of its own.
 */
async function refuse({ app, dialogs }: Shell, reason: unknown): Promise<undefined> {
  console.error('The application cannot start:', reason)
  const folder = app.getPath('userData')
  const substitute = mkdtempSync(join(tmpdir(), 'start-'))
  process.once('exit', () => removeDirSync(substitute))
  app.setPath('userData', substitute)
  await app
    .whenReady()
    .then(() =>
      dialogs.errorBox(i18n.t('START_IMPOSSIBLE'), i18n.t('START_WITHOUT_FOLDER', { FOLDER: folder })),
    )
    .catch((error: unknown) => console.error('The user could not be told:', error))
  app.exit(1)
}

/** Keeps `USER_GID_URL` out of the log: the address carries the signature for the user-identifier service. */
const withoutUserAddress = (key: string, value: unknown) => (key === 'USER_GID_URL' ? undefined : value)

async function usableConfig(shell: Shell, log: Logger): Promise<Configuration | undefined> {
  try {
    return loadConfig(shell.app.getPath('home'), shell.app.getPath('app'), log)
  } catch (error) {
    log.error('There is no usable configuration:', error)
    await shell.dialogs
      .errorBox(i18n.t('START_IMPOSSIBLE'), i18n.t('START_IMPOSSIBLE_DETAIL'))
      .catch((reason: unknown) => log.error('The user could not be told:', reason))
    return undefined
  }
}
