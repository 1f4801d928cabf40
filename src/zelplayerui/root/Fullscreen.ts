import type { CoreService } from '../CoreService'
import { EventOrigin } from '../enumerations'
import { UserEvents, ZelPlayerUiEvents } from '../events'
import { log } from '../log'
import { isIos } from '../player/device'
import type { Activity } from './Activity'
import { enterFullscreen, exitFullscreen, fullscreenElement, fullscreenEvents } from './page-fullscreen'

/** An iPhone shows the video alone, without the page's controls. */
type IosVideo = HTMLVideoElement & { webkitEnterFullscreen?: () => void }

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
    const tell = (isFullscreen: boolean) => {
      if (configStore.fullscreenByApplication) return
      configStore.isFullscreen = isFullscreen
      const { FULLSCREEN_ENTER, FULLSCREEN_EXIT } = ZelPlayerUiEvents
      bus.emit(isFullscreen ? FULLSCREEN_ENTER : FULLSCREEN_EXIT)
    }
    /** The subtitles of such a video are drawn by the browser, not by the player. */
    const onVideo = (isFullscreen: boolean) => () => {
      log.debug(`onIOsVideo${isFullscreen ? 'Enter' : 'Exit'}Fullscreen`)
      this.root()?.style.setProperty('--hls-cues-display', isFullscreen ? 'block' : 'none')
      tell(isFullscreen)
    }
    const onPip = (isPip: boolean) => () => {
      if (!configStore.pipModeEnabled) return
      configStore.isPip = isPip
      bus.emit(isPip ? ZelPlayerUiEvents.PIP_ENTER : ZelPlayerUiEvents.PIP_EXIT)
    }
    const onError = () => log.error('zelplyerui - cannot change fullscreen')
    const { change, error } = fullscreenEvents()
    document.addEventListener(change, () => tell(this.isOnPage), { signal })
    document.addEventListener(error, onError, { signal })
    this.video()?.addEventListener('webkitbeginfullscreen', onVideo(true), { signal })
    this.video()?.addEventListener('webkitendfullscreen', onVideo(false), { signal })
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
    return fullscreenElement() !== null && fullscreenElement() === this.root()
  }

  async set(fullscreen: boolean): Promise<void> {
    const { fullscreenByApplication, fullscreenModeEnabled } = this.core.configStore
    if (fullscreenByApplication || !fullscreenModeEnabled) return
    if (fullscreen && isIos()) return (this.video() as IosVideo | null)?.webkitEnterFullscreen?.()
    const root = this.root()
    if (!fullscreen) await exitFullscreen()
    else if (root) await enterFullscreen(root)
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
