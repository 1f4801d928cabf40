import { log } from '../log'
import type { PlayerStore } from '../player/PlayerStore'
import type { BinauralPlayer } from './BinauralPlayer'

/** 3D audio, as its user switches it. What renders it is loaded for hosts that offer it, and runs once it is wanted. */
export class BinauralService {
  private video: HTMLVideoElement | undefined
  private Player: typeof BinauralPlayer | undefined
  private player: BinauralPlayer | undefined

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
    if (this.Player) return
    try {
      // A film that is about to begin comes first.
      await new Promise((resolve) => requestIdleCallback(resolve))
      const { BinauralPlayer, playTests } = await import('./BinauralPlayer')
      this.Player = BinauralPlayer
      this.playerStore.isBinauralAvailable = await playTests()
    } catch (error) {
      log.error('BinauralService - the self-test has failed: ', error)
    }
    log.debug('BinauralService - available: ', this.playerStore.isBinauralAvailable)
  }

  toggleBinaural(): void {
    const { video, Player, playerStore } = this
    if (!video || !Player || !playerStore.isBinauralAvailable) return
    const isOn = !playerStore.isBinauralOn
    log.debug('BinauralService - toggle: ', isOn)
    this.player ??= new Player(video)
    this.player.set3dOn(isOn)
    playerStore.isBinauralOn = isOn
  }

  /** Off; the sound goes on as it is. */
  reset(): void {
    this.player?.set3dOn(false)
    this.playerStore.isBinauralOn = false
  }
}
