import { callShellSync } from '@/renderer/business/remote/RemoteService'
import { log } from '@/renderer/utils/log'

/** The battery as the browser shows it to the page; not every browser does. */
interface Battery extends EventTarget {
  /** True also for a computer without a battery. */
  charging: boolean
}

/** Keeps the machine from falling asleep while it downloads, as long as it is on mains power. */
export class PowerSaveBlockerService {
  private static readonly instance: PowerSaveBlockerService = new PowerSaveBlockerService()

  static getInstance(): PowerSaveBlockerService {
    return PowerSaveBlockerService.instance
  }

  private blocker?: number
  private onAC = true
  private isDownloading = () => false

  constructor() {
    if (PowerSaveBlockerService.instance) {
      throw new Error('The PowerSaveBlockerService is a singleton class and cannot be created!')
    }
  }

  /** `isDownloading` decides what happens when the mains power comes back. */
  async followBattery(isDownloading: () => boolean): Promise<void> {
    this.isDownloading = isDownloading
    const { getBattery } = navigator as { getBattery?: () => Promise<Battery> }
    const battery = await getBattery?.call(navigator)
    if (!battery) return
    this.setOnAC(battery.charging)
    battery.addEventListener('chargingchange', () => {
      this.setOnAC(battery.charging)
      if (!battery.charging) this.release()
      else if (this.isDownloading()) this.block()
    })
  }

  setOnAC(value: boolean): void {
    this.onAC = value
    log.info('[PowerSaveBlockerService] Battery charging or no battery', value)
  }

  block(): void {
    if (this.blocker !== undefined || !this.onAC) return
    this.blocker = callShellSync('power.startBlocker', 'prevent-app-suspension')
    log.info(`[PowerSaveBlockerService] ${this.blocker} started : `, this.isHeld())
  }

  release(): void {
    if (this.blocker === undefined) return
    callShellSync('power.stopBlocker', this.blocker)
    log.info(`[PowerSaveBlockerService] ${this.blocker} stopped : `, !this.isHeld())
    this.blocker = undefined
  }

  private isHeld(): boolean {
    return this.blocker !== undefined && Boolean(callShellSync('power.isBlockerStarted', this.blocker))
  }
}
