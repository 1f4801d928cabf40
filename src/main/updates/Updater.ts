import { join } from 'node:path'
import type { Configuration } from '@/configuration'
import type { HttpClient } from '@/harbex/platform'
import { i18n, type TextKey } from '@/i18n'
import { IPCEvents, type SendToWindow } from '@/ipcevents'
import type { Logger } from '@/log'
import type { Shell } from '@/shell/types'
import type { Release } from './release'
import { UpdateClient } from './UpdateClient'

/**
 * Brings new versions of the application. A check that the user asked for asks him at each step; a silent one downloads
 * by itself, and the window tells of the result. Where the shell has no installer there are no updates.
 */
export class Updater {
  private readonly client: UpdateClient | undefined
  private isOff = false
  /** The user has asked for the latest check. If an earlier one still runs, he sees the result of that. */
  private notifyUser = false
  private downloaded: Release | undefined
  private running: Promise<void> | undefined

  constructor(
    private readonly shell: Shell,
    { UPDATE_SERVER = '', UPDATE_CHANNEL = 'latest' }: Configuration['APP'],
    private readonly send: SendToWindow,
    private readonly log: Logger,
    http = () => createHttpClient(shell),
  ) {
    log.info('UPDATER - Setting update url ', UPDATE_SERVER)
    log.info('UPDATER - Setting update channel ', UPDATE_CHANNEL)
    const { app, installer, system } = shell
    if (!installer) return
    const document = system === 'darwin' ? `${UPDATE_CHANNEL}-mac` : UPDATE_CHANNEL
    this.client = new UpdateClient({
      feed: `${UPDATE_SERVER.replace(/\/$/, '')}/${document}.json`,
      headers: { 'User-Agent': `${app.name.replaceAll(' ', '')}/${app.version}` },
      version: app.version,
      folder: join(app.getPath('userData'), 'updates'),
      installer,
      http,
    })
  }

  /** Checks are refused and the menu's update item is off. */
  get disabled(): boolean {
    return this.isOff || !this.client
  }

  enableUpdate(): void {
    this.isOff = false
    this.enableMenuItem(!this.running)
  }

  disableUpdate(): void {
    this.isOff = true
    this.enableMenuItem(false)
  }

  check(notify: boolean): void {
    this.notifyUser = notify
    if (notify && this.downloaded) this.askToInstall()
    else this.checkForUpdate()
  }

  /** Offers to install an update that has been downloaded. */
  askToInstall(): void {
    if (!this.downloaded) return
    void this.ask('UPDATE-DOWNLOADED').then((isWanted) => (isWanted ? this.quitAndInstall() : undefined))
  }

  /** Installs what an earlier run has left. Tells whether the application ends for it. */
  async installWaiting(): Promise<boolean> {
    try {
      const release = await this.client?.takeWaiting()
      if (!release) return false
      this.log.info('UPDATER - Installing version', release.version)
      await this.client?.quitAndInstall(release)
      return true
    } catch (error) {
      this.log.error('The downloaded update could not be installed:', error)
      return false
    }
  }

  private checkForUpdate(): void {
    if (!this.client || this.isOff) {
      this.log.info('checkForUpdate - update is disabled, cannot check for update')
      return
    }
    this.enableMenuItem(false)
    this.running ??= this.update(this.client).finally(() => {
      this.running = undefined
      this.enableMenuItem(true)
    })
  }

  private async update(client: UpdateClient): Promise<void> {
    const { log, send } = this
    let isBarShown = false
    const onProgress = (percent: number) => {
      log.debug('UPDATER - Download progress... ', { percent })
      if (!this.notifyUser) return
      isBarShown = true
      send(IPCEvents.UPDATE_PROGRESS, true, percent)
    }

    try {
      log.debug('UPDATER - Checking for update...')
      const release = await client.check()
      if (!release) {
        log.debug('UPDATER - Update not available.')
        if (this.notifyUser) await this.tell('UPDATE-NOT-AVAILABLE')
        return
      }
      log.debug('UPDATER - Update available.')
      send(IPCEvents.UPDATE_AVAILABLE, release.version)
      if (this.notifyUser && !(await this.ask('UPDATE-AVAILABLE'))) return

      await client.download(release, onProgress)
      log.debug('UPDATER - Update downloaded, it will be installed on next startup ...')
      this.downloaded = release
      send(IPCEvents.UPDATE_DOWNLOADED, release.version)
      if (this.notifyUser) this.askToInstall()
    } catch (error) {
      log.error('Error in auto-updater: ', error)
      if (isBarShown) send(IPCEvents.UPDATE_PROGRESS, false, 0)
      if (!this.notifyUser) return
      send(IPCEvents.UPDATE_ERROR, String(error))
      await this.tellOfFailure()
    }
  }

  private async quitAndInstall(): Promise<void> {
    const release = this.downloaded
    // Installs once, even if the user says yes in several boxes. After a failure the next check reads the file again.
    this.downloaded = undefined
    if (!release) return
    try {
      await this.client?.quitAndInstall(release)
    } catch (error) {
      this.log.error('The update could not be installed:', error)
      await this.tellOfFailure()
    }
  }

  private enableMenuItem(enabled: boolean): void {
    const item = this.shell.menu.getApplicationMenu()?.findItem('update')
    if (item) item.enabled = enabled && !this.disabled
  }

  // The boxes belong to no window: the user may have closed or hidden it meanwhile.

  private async ask(question: TextKey): Promise<boolean> {
    const buttons = [i18n.t('YES'), i18n.t('NO')]
    return (await this.box(question, buttons)) === 0
  }

  private async tell(text: TextKey): Promise<void> {
    await this.box(text, [i18n.t('OK')])
  }

  private box(text: TextKey, buttons: string[]): Promise<number> {
    const options = { title: i18n.t('UPDATE'), message: i18n.t(text), buttons, defaultButton: 0 }
    return this.shell.dialogs.messageBox(undefined, { type: 'info', ...options })
  }

  private tellOfFailure(): Promise<void> {
    return this.shell.dialogs.errorBox(i18n.t('UPDATE'), i18n.t('UPDATE-ERROR'))
  }
}

/** The download engine's HTTP client, with the system's proxy. Loaded with the first check: no start waits for it. */
async function createHttpClient({ session }: Shell): Promise<HttpClient> {
  const { createHttpClient: create } = await import('@/harbex/transfer/http-client')
  return create((address) => session.resolveProxy(address))
}
