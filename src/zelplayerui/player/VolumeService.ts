import type { Emitter } from '@/emitter'
import { EventOrigin } from '../enumerations'
import { type BusTable, UserEvents, ZelPlayerUiEvents } from '../events'
import { isLevel, type PlayerStore } from './PlayerStore'

const STEP = 0.1

/**
 * The volume as the user sees it. The video element holds it, even when nothing plays: the store follows when the
 * element has changed.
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
    video.addEventListener('volumechange', () => this.takeIn(video), { signal })
  }

  get muted(): boolean {
    return this.playerStore.muted
  }

  set muted(muted: boolean) {
    if (this.video) this.video.muted = muted
  }

  /** 0 to 1; 0 while muted. Raising it unmutes. */
  get volumeLevel(): number {
    return this.muted ? 0 : this.playerStore.volume
  }

  set volumeLevel(level: number) {
    if (level > 0 && this.muted) this.muted = false
    if (this.video && isLevel(level)) this.video.volume = level
  }

  toggleMute(): void {
    if (this.video) this.video.muted = !this.video.muted
  }

  /** A little louder, or softer, by a key of the player or of the host's. */
  step(louder: boolean): void {
    const wanted = Math.round((this.volumeLevel + (louder ? STEP : -STEP)) * 100) / 100
    const level = Math.min(1, Math.max(0, wanted))
    this.volumeLevel = level
    this.bus.emit(UserEvents.VOLUME_CHANGE, { origin: EventOrigin.KEY_PRESS, level })
  }

  /** Sets the element to full volume. A change that the store does not have yet is reported and saved before. */
  reset(): void {
    if (!this.video) return
    this.takeIn(this.video)
    this.video.volume = 1
    this.video.muted = false
  }

  private takeIn({ volume, muted }: HTMLVideoElement): void {
    const { playerStore, bus } = this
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
}
