import { log } from '../log'
import type { PlayerStore } from '../player/PlayerStore'
import type { BinauralPlayer } from './BinauralPlayer'

/** 3D audio, as its user switches it. What renders it is loaded for hosts that offer it, and runs once it is wanted. */
export class BinauralService {
  private video: HTMLVideoElement | undefined
  private player: BinauralPlayer | undefined
  private isInitialized = false

  constructor(private readonly playerStore: PlayerStore) {}

  /** Of the player, which is on the page until the signal comes. */
  setVideoElement(video: HTMLVideoElement, signal: AbortSignal): void {
    this.video = video
    signal.addEventListener('abort', () => {
      this.video = undefined
      // A page may have only so many audio contexts.
      void this.player?.close()
    })
  }

  /** Finds out, once, whether this machine can do it. */
  async initialize(): Promise<void> {
    if (this.isInitialized) return
    this.isInitialized = true
    const { playerStore } = this
    try {
      // A film that is about to begin comes first.
      await new Promise((resolve) => requestIdleCallback(resolve))
      const { BinauralPlayer } = await import('./BinauralPlayer')
      this.player = new BinauralPlayer()
      await this.player.playTests()
      playerStore.isBinauralAvailable = this.player.isBinauralAvailable()
    } catch (error) {
      log.error('BinauralService - the self-test has failed: ', error)
    }
    log.debug('BinauralService - available: ', playerStore.isBinauralAvailable)
  }

  toggleBinaural(): void {
    const { video, player, playerStore } = this
    if (!video || !player || !playerStore.isBinauralAvailable) return
    // Without the limiter, which would make the sound late.
    if (player.getMediaElement() !== video) player.playMediaElement(video, true, false)
    log.debug('BinauralService - toggle: ', !playerStore.isBinauralOn)
    player.set3dOn(!playerStore.isBinauralOn)
    playerStore.isBinauralOn = player.is3dOn()
  }

  /** Off; the sound goes on as it is. */
  reset(): void {
    this.player?.set3dOn(false)
    this.playerStore.isBinauralOn = false
  }
}
