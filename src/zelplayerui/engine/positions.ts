import type { MediaEngine } from '@/lib/media-engine'

/** Seconds since the beginning: of a film, or of the part of a live stream that can still be seen. */
export const positionIn = (engine: MediaEngine) => engine.currentTime - startOf(engine)

export const durationOf = (engine: MediaEngine) =>
  engine.isLive ? engine.seekRange.end - engine.seekRange.start : engine.duration

/** That beginning in the engine's own time. */
export const startOf = (engine: MediaEngine) => (engine.isLive ? engine.seekRange.start : 0)
