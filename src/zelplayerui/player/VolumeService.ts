import type { PlayerService } from '../engine/PlayerService'
import type { PlayerStore } from './PlayerStore'

/** The volume as the user sees it. The video element has the last word: the store follows when it has changed. */
export class VolumeService {
  constructor(
    private readonly playerStore: PlayerStore,
    private readonly playerService: PlayerService,
  ) {}

  get muted(): boolean {
    return this.playerStore.muted
  }

  set muted(muted: boolean) {
    this.playerService.setMute(muted)
  }

  /** 0 to 1; 0 while muted. Raising it unmutes. */
  get volumeLevel(): number {
    return this.muted ? 0 : this.playerStore.volume
  }

  set volumeLevel(level: number) {
    if (level > 0 && this.muted) this.muted = false
    this.playerService.setVolume(level)
  }

  toggleMute(): void {
    this.playerService.toggleMute()
  }
}
