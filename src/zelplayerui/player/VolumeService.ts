import type { Emitter } from '@/emitter'
import { EventOrigin } from '../enumerations'
import { type BusTable, UserEvents, ZelPlayerUiEvents } from '../events'
import { isLevel, type PlayerStore } from './PlayerStore'

const STEP = 0.1

/**
 * The volume as the user sees it. The video element holds it, even when nothing plays, and the store tells it: at once
 * when it was set here, and with the element's event when somebody else changed it.
 */
export class VolumeService {
  private video: HTMLVideoElement | undefined

  constructor(
    private readonly playerStore: PlayerStore,
    private readonly bus: Emitter<BusTable>,
  ) {}

  /** Follows the volume of `video` until `signal` aborts. */
  follow(video: HTMLVideoElement, signal: AbortSignal): void {
    this.video = video
    // The browser drops a `volumechange` that is on its way when a film is loaded, but then tells that.
    for (const type of ['volumechange', 'emptied']) {
      video.addEventListener(type, () => this.takeIn(), { signal })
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

  /** Also called when the store told of another volume, such as that of a television. */
  takeIn(): void {
    if (!this.video) return
    const { playerStore, bus } = this
    const { volume, muted } = this.video
    if (playerStore.volume !== volume) {
      playerStore.volume = volume
      bus.emit(ZelPlayerUiEvents.VOLUME_CHANGE, volume)
    }
    if (playerStore.muted !== muted) {
      playerStore.muted = muted
      bus.emit(ZelPlayerUiEvents.VOLUME_MUTE, muted)
      bus.emit(ZelPlayerUiEvents.VOLUME_CHANGE, muted ? 0 : volume)
    }
  }

  private change(changes: Partial<Pick<HTMLVideoElement, 'volume' | 'muted'>>): void {
    if (this.video) Object.assign(this.video, changes)
    this.takeIn()
  }
}
