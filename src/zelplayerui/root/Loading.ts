import type { CoreService } from '../CoreService'
import { ErrorType } from '../enumerations'
import { ZelPlayerUiEvents } from '../events'
import { log } from '../log'
import type { InitOptions, PlayerStream } from '../types'
import type { Activity } from './Activity'

/** Takes the player from its first moment to a film that plays. */
export class Loading {
  emitPlayerTimeUpdate = false
  /** Called when a loaded stream is about to play. */
  onStarting?: () => void
  private wish = new AbortController()

  constructor(
    private readonly core: CoreService,
    private readonly activity: Activity,
  ) {}

  async init(options: InitOptions = {}): Promise<void> {
    const { ui, configStore, playerStore, playerService, volumeService, bus } = this.core
    if (ui.isInitialized) throw ErrorType.ALREADY_INITIALIZED
    if (options.type) configStore.serviceType = options.type
    this.emitPlayerTimeUpdate = options.emitPlayerTimeUpdate ?? false
    configStore.enableBackForBreakpoints = options.enableBackForBreakpoints ?? []
    configStore.enableBackInFullscreen = options.enableBackInFullscreen ?? false
    const ads = options.adInsertionConfig
    configStore.opensAdvertiser = Boolean(ads?.enable) && ads?.openClickThroughUrl !== false
    configStore.holdsHiddenAds = Boolean(ads?.enable) && ads?.handleVisiblityChange !== false
    playerStore.storeSubtitleStyle =
      options.useStorageForCustomSubtitleStyle ?? playerStore.storeSubtitleStyle
    playerStore.storeVolume = options.useStorageForVolume ?? playerStore.storeVolume

    if (playerStore.storeSubtitleStyle) playerStore.loadCustomStyle()
    if (playerStore.storeVolume) {
      playerStore.loadVolume()
      volumeService.volumeLevel = playerStore.volume
      bus.emit(ZelPlayerUiEvents.VOLUME_CHANGE, playerStore.volume)
    }
    volumeService.muted = playerStore.muted

    log.debug(`ZelPlayerUI - init for type ${configStore.serviceType}`)
    try {
      playerService.createPlayer()
    } catch (reason) {
      log.error('cannot create the player : ', reason)
      throw reason
    }
    ui.isInitialized = true
    if (options.kardoAgentConfig) await playerService.setKARDOConfig(options.kardoAgentConfig)
  }

  /** Throws before `init` has succeeded. */
  check(): void {
    if (!this.core.ui.isInitialized) throw ErrorType.NOT_INITIALIZED
  }

  /** Aborts the signal of the last request, and returns that of the new one. */
  overtake(): AbortSignal {
    this.wish.abort()
    this.wish = new AbortController()
    return this.wish.signal
  }

  /** Begins with the age rating, if the title has one. */
  load(stream: PlayerStream): void {
    this.check()
    this.overtake()
    const { ui, csaPanelService, contentStore, receiver, playerService } = this.core
    csaPanelService.checkCsa(() => {
      // A recording that is still being made shows its picture once it plays.
      ui.showVideo = !contentStore.isContentRecording
      ui.showLaunchingImg = true
      this.open(stream)
    })
    // Otherwise the former film would play on behind the rating, and its time would count for the new one.
    if (csaPanelService.level !== undefined && !receiver) playerService.stop()
  }

  /** The same film once more, as after a renewed licence. */
  reload(stream: PlayerStream): void {
    this.check()
    this.overtake()
    this.core.csaPanelService.dismiss()
    if (this.core.configStore.isLive) this.core.ui.showLaunchingImg = false
    this.open(stream)
  }

  async play(): Promise<void> {
    this.check()
    const { ui, playerService } = this.core
    try {
      await playerService.play()
      ui.canPlay = true
    } catch (reason) {
      this.onRefused('ZelPlayerUI - play blocked due to ', reason)
    }
  }

  private open(stream: PlayerStream): void {
    const { receiver } = this.core
    if (receiver) {
      this.core.ui.showLaunchingImg = false
      void receiver.load(stream)
      return
    }
    this.activity.activate(false)
    this.core.playerService.load(stream).then(
      () => {
        this.onStarting?.()
        return this.play()
      },
      (reason) => this.onRefused('ZelPlayerUI - load autoplay blocked due to ', reason),
    )
  }

  /** The browser only plays after a click: shows the large play icon, and the film behind it in place of its cover. */
  private onRefused(sentence: string, reason: unknown): void {
    this.core.ui.canPlay = this.core.ui.showLaunchingImg = false
    log.warn(sentence, reason)
  }
}
