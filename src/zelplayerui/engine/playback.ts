import type { Emitter } from '@/emitter'
import type { MediaEngine } from '@/lib/media-engine'
import type { BusTable } from '../events'
import type { PlayerStore } from '../player/PlayerStore'

/** What takes part when a film plays. */
export interface Playback {
  engine: MediaEngine
  video: HTMLVideoElement
  playerStore: PlayerStore
  bus: Emitter<BusTable>
  /** Ends the playback after an error. */
  stop: () => void
}
