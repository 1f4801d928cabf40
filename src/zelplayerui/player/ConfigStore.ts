import { CastState, ServiceType } from '../enumerations'
import type { BitrateLevel, BreakpointRule, InfoDisplay, InfoDisplayConfiguration } from '../types'
import { Observable } from './Observable'

/** How the host set the player up, and what follows from it. */
export class ConfigStore extends Observable {
  /** Seconds of one quick seek. */
  readonly quickSeek = 10

  fullscreenModeEnabled = true
  /** The host makes its window fullscreen, not the player itself. */
  fullscreenByApplication = false
  isFullscreen = false
  isPip = false

  enableBackForBreakpoints: BreakpointRule = []
  enableBackInFullscreen = false
  infoDisplayConfiguration: InfoDisplayConfiguration | null = null

  /** The host offers 3D audio. */
  binauralEnabled = false
  /** A rated title begins with its age rating. */
  csaPanelEnabled = false

  isRecordEnabled = true
  isRecording = false
  /** A click on an advertisement opens the advertiser's site. */
  opensAdvertiser = false
  /** An advertisement waits while nobody sees the page. */
  holdsHiddenAds = false
  castEnabled = false
  /** Id of the application that receivers run. It outlasts a reset. */
  castAppId = ''
  castState: CastState = CastState.NO_DEVICES_AVAILABLE

  bitrateLevelList: readonly BitrateLevel[] = []
  defaultBitrateLevelId = ''
  minBitrateLevelId = ''

  private type: ServiceType = ServiceType.ONDEMAND
  private pipWanted = true
  private bitrateLevelsWanted = false
  private chosenBitrateLevelId = ''

  get serviceType(): ServiceType {
    return this.type
  }

  set serviceType(type: ServiceType) {
    if (Object.values(ServiceType).includes(type)) this.type = type
  }

  get isLive(): boolean {
    return this.type === ServiceType.LIVE
  }

  get isOnDemand(): boolean {
    return this.type === ServiceType.ONDEMAND
  }

  get isOnDemandLight(): boolean {
    return this.type === ServiceType.ONDEMANDLIGHT
  }

  get pipModeEnabled(): boolean {
    return this.pipWanted && document.pictureInPictureEnabled
  }

  set pipModeEnabled(enabled: boolean) {
    this.pipWanted = enabled
  }

  get isCasting(): boolean {
    return this.castState === CastState.CONNECTED || this.castState === CastState.CONNECTING
  }

  getInfoDisplayConfiguration(key: keyof InfoDisplayConfiguration): InfoDisplay | null {
    return this.infoDisplayConfiguration?.[key] ?? null
  }

  /** There is a choice of picture qualities. */
  get isBitrateLevelEnabled(): boolean {
    return this.bitrateLevelsWanted && this.bitrateLevelList.length > 1
  }

  set isBitrateLevelEnabled(enabled: boolean) {
    this.bitrateLevelsWanted = enabled
  }

  get currentBitrateLevelId(): string {
    return this.hasLevel(this.chosenBitrateLevelId) ? this.chosenBitrateLevelId : this.defaultBitrateLevelId
  }

  set currentBitrateLevelId(id: string) {
    if (this.hasLevel(id)) this.chosenBitrateLevelId = id
  }

  get currentBitrateLevel(): BitrateLevel | undefined {
    if (!this.isBitrateLevelEnabled) return undefined
    return this.bitrateLevelList.find(({ id }) => id === this.currentBitrateLevelId)
  }

  resetBitrateLevelConfig(): void {
    this.bitrateLevelList = []
    this.defaultBitrateLevelId = ''
    this.minBitrateLevelId = ''
    this.chosenBitrateLevelId = ''
  }

  reset(): void {
    const { castAppId } = this
    Object.assign(this, new ConfigStore(), { castAppId })
  }

  private hasLevel(wanted: string): boolean {
    return this.bitrateLevelList.some(({ id }) => id === wanted)
  }
}
