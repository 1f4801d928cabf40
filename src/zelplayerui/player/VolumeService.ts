import type { Emitter } from '@/emitter'
import { EventOrigin } from '../enumerations'
import { type BusTable, UserEvents, ZelPlayerUiEvents } from '../events'
import type { ConfigStore } from './ConfigStore'
import { isLevel, type PlayerStore } from './PlayerStore'

const STEP = 0.1

type Volume = Pick<HTMLVideoElement, 'volume' | 'muted'>

/**
 * The volume as the user sees it. The video element holds it, even when nothing plays, and the store tells it: at once
 * when it was set here, and with the element's event when somebody else changed it. While a television plays, the store
 * tells the television's, of which the element knows only what is set here.
 */
export class VolumeService {
  private video: HTMLVideoElement | undefined

  constructor(
    private readonly playerStore: PlayerStore,
    private readonly configStore: ConfigStore,
    private readonly bus: Emitter<BusTable>,
  ) {}

  /** Follows the volume of `video` until `signal` aborts. */
  follow(video: HTMLVideoElement, signal: AbortSignal): void {
    this.video = video
    // The browser drops a `volumechange` that is on its way when a film is loaded, but then tells that.
    for (const type of ['volumechange', 'emptied']) {
      video.addEventListener(type, () => this.configStore.isCasting || this.takeIn(), { signal })
    }
  }

  get muted(): boolean {
    return this.playerStore.muted
  }

  set muted(muted: boolean) {
    this.change({ muted })
  }

  /** 0 to 1; 0 while muted. Raising it unmutes. */
  get volumeLevel(): number {
    return this.muted ? 0 : this.playerStore.volume
  }

  set volumeLevel(level: number) {
    this.change({ ...(isLevel(level) && { volume: level }), ...(level > 0 && { muted: false }) })
  }

  /** A little louder, or softer, by a key of the player or of the host's. */
  step(louder: boolean): void {
    const wanted = Math.round((this.volumeLevel + (louder ? STEP : -STEP)) * 100) / 100
    const level = Math.min(1, Math.max(0, wanted))
    this.volumeLevel = level
    this.bus.emit(UserEvents.VOLUME_CHANGE, { origin: EventOrigin.KEY_PRESS, level })
  }

  /** Tells and saves what the element has, and sets it to full volume for the next host. */
  reset(): void {
    this.takeIn()
    if (this.video) Object.assign(this.video, { volume: 1, muted: false })
  }

  /** Also called when a television's volume has gone with it. */
  takeIn(): void {
    if (this.video) this.tell(this.video)
  }

  private tell({ volume, muted }: Partial<Volume>): void {
    const { playerStore, bus } = this
    if (volume !== undefined && playerStore.volume !== volume) {
      playerStore.volume = volume
      bus.emit(ZelPlayerUiEvents.VOLUME_CHANGE, volume)
    }
    if (muted !== undefined && playerStore.muted !== muted) {
      playerStore.muted = muted
      bus.emit(ZelPlayerUiEvents.VOLUME_MUTE, muted)
      bus.emit(ZelPlayerUiEvents.VOLUME_CHANGE, muted ? 0 : playerStore.volume)
    }
  }

  private change(changes: Partial<Volume>): void {
    if (!this.video) return
    Object.assign(this.video, changes)
    this.tell(changes)
  }
}
