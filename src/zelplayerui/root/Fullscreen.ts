import type { CoreService } from '../CoreService'
import { EventOrigin } from '../enumerations'
import { UserEvents, ZelPlayerUiEvents } from '../events'
import { log } from '../log'
import type { Activity } from './Activity'

/** Fullscreen and picture-in-picture, as far as the host leaves them to the player. */
export class Fullscreen {
  constructor(
    private readonly core: CoreService,
    private readonly activity: Activity,
    private readonly root: () => HTMLElement | null,
    private readonly video: () => HTMLVideoElement | null,
  ) {}

  /** Follows what the page and the video do, until `signal` aborts. */
  follow(signal: AbortSignal): void {
    const { configStore, bus } = this.core
    const onPage = () => {
      if (configStore.fullscreenByApplication) return
      configStore.isFullscreen = this.isOnPage
      const { FULLSCREEN_ENTER, FULLSCREEN_EXIT } = ZelPlayerUiEvents
      bus.emit(this.isOnPage ? FULLSCREEN_ENTER : FULLSCREEN_EXIT)
    }
    const onPip = (isPip: boolean) => () => {
      if (!configStore.pipModeEnabled) return
      configStore.isPip = isPip
      bus.emit(isPip ? ZelPlayerUiEvents.PIP_ENTER : ZelPlayerUiEvents.PIP_EXIT)
    }
    const onError = () => log.error('zelplyerui - cannot change fullscreen')
    document.addEventListener('fullscreenchange', onPage, { signal })
    document.addEventListener('fullscreenerror', onError, { signal })
    this.video()?.addEventListener('enterpictureinpicture', onPip(true), { signal })
    this.video()?.addEventListener('leavepictureinpicture', onPip(false), { signal })
  }

  /** Reads the state of page and video after a reset, which ends neither fullscreen nor picture-in-picture. */
  takeIn(): void {
    this.core.configStore.isFullscreen = this.isOnPage
    this.core.configStore.isPip =
      document.pictureInPictureElement !== null && document.pictureInPictureElement === this.video()
  }

  get isOnPage(): boolean {
    return document.fullscreenElement !== null && document.fullscreenElement === this.root()
  }

  async set(fullscreen: boolean): Promise<void> {
    const { fullscreenByApplication, fullscreenModeEnabled } = this.core.configStore
    if (fullscreenByApplication || !fullscreenModeEnabled) return
    if (fullscreen) await this.root()?.requestFullscreen({ navigationUI: 'hide' })
    else await document.exitFullscreen()
    this.activity.focusPlayer()
  }

  /** A refusal is logged by `follow`, through the page's own event. */
  toggle(): void {
    this.set(!this.isOnPage).catch(() => undefined)
  }

  /** The user has double-clicked the picture. */
  toggleByUser(): void {
    const { FULLSCREEN_ENTER, FULLSCREEN_EXIT } = UserEvents
    const { configStore, bus } = this.core
    bus.emit(configStore.isFullscreen ? FULLSCREEN_EXIT : FULLSCREEN_ENTER, {
      origin: EventOrigin.MOUSE_CLICK,
    })
    this.toggle()
  }

  async setPip(pip: boolean): Promise<void> {
    if (pip && !this.core.configStore.pipModeEnabled) return
    this.activity.focusPlayer()
    try {
      if (pip) await this.video()?.requestPictureInPicture()
      else await document.exitPictureInPicture()
    } catch (reason) {
      log.error(`ZelPlayerUI.${pip ? 'enter' : 'exit'}PipMode${String(reason)}`)
    }
  }

  togglePip(): void {
    const { pipModeEnabled, isPip } = this.core.configStore
    if (pipModeEnabled) void this.setPip(!isPip)
  }
}
