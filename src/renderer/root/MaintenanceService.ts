import type { Router } from 'vue-router'
import { IPCEvents } from '@/ipcevents'
import { sendToMain } from '@/renderer/business/remote/RemoteService'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import MaintenanceModal from '@/renderer/components/Modals/MaintenanceModal.vue'
import { Events } from '@/renderer/events'
import { MaintenanceError } from '@/renderer/model/error/MaintenanceError'
import { afterFilm } from '@/renderer/services/after-film'
import { type OnDemandElement, showOnDemand } from '@/renderer/services/on-demand'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { on, subscribeAll, type Unsubscribe } from '@/renderer/utils/subscriptions'

/**
 * Leads the user through a maintenance of the platform: to its screen, to his downloads, and back once the platform
 * answers again.
 */
export class MaintenanceService {
  private static readonly instance: MaintenanceService = new MaintenanceService()

  static getInstance(): MaintenanceService {
    return MaintenanceService.instance
  }

  private store!: WindowStore
  private router!: Router
  /** Seconds between two checks whether the maintenance is over. */
  private interval = 60
  private probe: ReturnType<typeof setInterval> | undefined
  private unsubscribe: Unsubscribe | undefined
  /** Cancels the dialog about the end of the maintenance while it waits for the end of a film. */
  private stopWaiting: Unsubscribe | undefined
  /** Tells that the maintenance is over. */
  private endDialog: OnDemandElement<unknown> | undefined

  constructor() {
    if (MaintenanceService.instance) {
      throw new Error('The MaintenanceService is a singleton class and cannot be created!')
    }
  }

  init(store: WindowStore, router: Router, interval = 60): void {
    Object.assign(this, { store, router, interval })
    this.unsubscribe = subscribeAll([
      on(Events.VYK_MAINTENANCE_ENTER, () => this.onVykMaintenanceEnter()),
      on(Events.VYK_MAINTENANCE_EXIT, () => this.onVykMaintenanceExit()),
      on(Events.VYK_MAINTENANCE_GO_OFFLINE, () => this.startMaintenance()),
      on(Events.DISCONNECTING, () => this.onDisconnected()),
      on(Events.DISCONNECTED, () => this.onDisconnected()),
    ])
  }

  release(): void {
    this.unsubscribe?.()
    this.stopCheckMaintenance()
  }

  /** The user chose to go on offline, with his downloads. */
  startMaintenance(): void {
    this.startCheckMaintenance()
    void this.store.dispatch('Authentication/goOffline')
  }

  /** The user has closed the dialog about the end of the maintenance. */
  stopMaintenance(): void {
    this.setMode(false)
    if (!this.store.getters['Authentication/authenticated']) {
      void this.store.dispatch('Authentication/goOnline')
      return
    }
    // The user did not go offline: what he sees of the library may be old, or nothing.
    bus.$emit(Events.REFRESH_VIDEO)
    void this.router.push('/myvideos')
  }

  /** From now on the platform is checked for the end of the maintenance, whichever screen the user opens. */
  private onVykMaintenanceEnter(): void {
    this.withdrawEnd()
    void this.router.push('/maintenance')
    this.setMode(true)
    if (!this.probe) this.startCheckMaintenance()
  }

  private onVykMaintenanceExit(): void {
    this.stopCheckMaintenance()
    this.stopWaiting = afterFilm(() => this.notifyMaintenanceExit())
  }

  private onDisconnected(): void {
    this.stopCheckMaintenance()
    this.setMode(false)
  }

  /** Also tells the main process, whose menu offers no refresh during a maintenance. */
  private setMode(isOn: boolean): void {
    this.store.commit('Parameters/setMaintenanceMode', isOn)
    const message = isOn ? IPCEvents.MAINTENANCE_ENTER : IPCEvents.MAINTENANCE_EXIT
    sendToMain(message, this.store.getters['Authentication/authenticationState'])
  }

  private startCheckMaintenance(): void {
    this.stopCheckMaintenance()
    const probe = setInterval(async () => {
      const isOver = await answers()
      // A slow answer can arrive after the maintenance has been found to be over, or after a sign-out.
      if (isOver && this.probe === probe) bus.$emit(Events.VYK_MAINTENANCE_EXIT)
    }, this.interval * 1000)
    this.probe = probe
  }

  private stopCheckMaintenance(): void {
    clearInterval(this.probe)
    this.probe = undefined
    this.withdrawEnd()
  }

  private notifyMaintenanceExit(): void {
    this.endDialog = showOnDemand(MaintenanceModal, {
      onClose: () => {
        this.withdrawEnd()
        this.stopMaintenance()
      },
    })
  }

  /** The next maintenance has begun, or the user has left: its end is no news any more. */
  private withdrawEnd(): void {
    this.stopWaiting?.()
    this.endDialog?.destroy()
    this.endDialog = undefined
  }
}

/** Whether the platform answers without a maintenance. Any other failure, such as a lost network, also counts as no. */
async function answers(): Promise<boolean> {
  try {
    await ContentApiFactory.getInstance().api?.about()
    return true
  } catch (error) {
    if (error instanceof MaintenanceError) log.info('VYK is still on maintenance')
    return false
  }
}
