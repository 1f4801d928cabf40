import { log } from '../log'
import type { PlayerStore } from '../player/PlayerStore'
import type { BinauralPlayer } from './BinauralPlayer'

/** Switches 3D audio. Hosts that offer it load `BinauralPlayer`, which renders the sound once the user wants it. */
export class BinauralService {
  private video: HTMLVideoElement | undefined
  private player: BinauralPlayer | undefined
  private isInitialized = false

  constructor(private readonly playerStore: PlayerStore) {}

  /** `signal` aborts when the player leaves the page. */
  setVideoElement(video: HTMLVideoElement, signal: AbortSignal): void {
    this.video = video
    signal.addEventListener('abort', () => {
      this.video = undefined
      // Browsers limit how many audio contexts a page may have open.
      void this.player?.close()
    })
  }

  /** Finds out, once, whether this machine can play 3D audio. */
  async initialize(): Promise<void> {
    if (this.isInitialized) return
    this.isInitialized = true
    const { playerStore } = this
    try {
      // The tests must not delay a film that is about to begin.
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

  /** Switches 3D audio off; the film keeps its plain sound. */
  reset(): void {
    this.player?.set3dOn(false)
    this.playerStore.isBinauralOn = false
  }
}
