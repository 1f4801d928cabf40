import { AuthentState } from '@/constants'
import { IPCEvents } from '@/ipcevents'
import { RemoteService, sendToMain } from '@/renderer/business/remote/RemoteService'
import type { Session } from '@/renderer/model/authentication/Session'
import { noteModuleUpdate } from '@/renderer/store/contents/actions/module-update'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import { until } from '@/renderer/utils/until'

/** Brings the user's library up to date: at the start, at each refresh, and after a change of the decryption module. */
export class LibraryRefresh {
  /** The main process has sent `APP_READY`. */
  private ready = false
  /** The session for which `resumeAll` has run. */
  private resumed?: Session
  /** The current or last fetch was made in offline mode. */
  private wasOffline = false

  constructor(private readonly store: WindowStore) {}

  onRefreshVideoList(): Promise<void> {
    return this.store.getters['Parameters/getIsStarting'] ? this.start() : this.refreshList()
  }

  async onRefreshContentMenu(): Promise<void> {
    const user = this.store.getters['Authentication/currentUser']
    if (this.isOffline && user) await this.onGoOnline()
    else await this.refreshList()
  }

  async onGoOnline(): Promise<void> {
    const { networkOnline } = this.store.getters['Parameters/getSessionParameters']
    if (networkOnline) await this.store.dispatch('Authentication/goOnline')
  }

  async onAppReady(): Promise<void> {
    this.ready = true
    // The main process checks the decryption module before this window can receive its message.
    if (RemoteService.widevineUpdated) await this.onWidevineUpdated()
  }

  async onWidevineUpdated(version = RemoteService.widevineVersion): Promise<void> {
    const state = this.store.getters['Authentication/authenticationState']
    log.info(`onWidevineUpdated ${version} ready: ${this.ready} authenticationState: ${state}`)
    noteModuleUpdate(version)
    // Otherwise the next refresh finds the note.
    if (this.ready && state === AuthentState.Connected) {
      await this.store.dispatch('Contents/renewAllPersistentLicenses')
    }
  }

  async onWidevineReady(): Promise<void> {
    log.info('onWidevineReady')
    await this.refreshList()
  }

  /** Reads the first library. Then the main process shows the window, even if the library could not be read. */
  private async start(): Promise<void> {
    log.info('start')
    sendToMain(IPCEvents.LAUNCH_PROGRESS, 50)
    try {
      if (!this.store.getters['Contents/isFetching']) await this.fetch()
      sendToMain(IPCEvents.LAUNCH_PROGRESS, 90)
      this.goOn()
    } catch (error) {
      log.error('The first library was not read: ', error)
    }
    sendToMain(IPCEvents.APP_READY)
    this.store.commit('Parameters/setStarting', false)
  }

  private async refreshList(): Promise<void> {
    log.info('refreshList')
    if (this.store.getters['Contents/isFetching']) {
      log.info('refreshList - Fetch is already performed, wait for the end to recheck licenses')
      await until(() => !this.store.getters['Contents/isFetching'])
      if (this.wasOffline === this.isOffline) return this.checkLicences()
    }
    log.info('refreshList - Perform Fetch')
    await this.fetch()
    this.goOn()
  }

  /** Resumes all downloads after a session's first library, later only those that waited for the network. */
  private goOn(): void {
    if (this.isOffline) return
    const { session } = this.store.state.Authentication
    void this.store.dispatch(session === this.resumed ? 'Contents/resumeFlagged' : 'Contents/resumeAll')
    this.resumed = session
  }

  private async fetch(): Promise<void> {
    this.wasOffline = this.isOffline
    await this.store.dispatch('Contents/fetchCategories', { offline: this.isOffline })
    await this.checkLicences()
  }

  private async checkLicences(): Promise<void> {
    if (this.store.getters['Contents/isCheckingLicense']) return
    log.info('refreshList - Fetch is done, let us check licence expiration')
    const videos = this.store.getters['Contents/getOfflineVideos']
    await this.store.dispatch('Contents/checkLicenceExpiration', { videos })
  }

  private get isOffline(): boolean {
    return this.store.getters['Authentication/offline']
  }
}
