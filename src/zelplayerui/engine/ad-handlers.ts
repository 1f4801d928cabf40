import type { EngineHandlers } from '@/lib/media-engine/listen'
import { PlayerState } from '../enumerations'
import { ZelPlayerUiEvents } from '../events'
import type { ConfigStore } from '../player/ConfigStore'
import type { Playback } from './playback'

/** Follows advertising within a film. The present engine never plays any; another engine may. */
export function adHandlers({ engine, playerStore, bus }: Playback): EngineHandlers {
  return {
    adBreakStarted: () => (playerStore.isPlayingAds = true),
    adBreakEnded: () => {
      playerStore.isPlayingAds = false
      // The events of `pause` and `play` set the state of the film again.
      engine.pause()
      void engine.play()
    },
    adStarted: ({ id, clickThroughUrl }) =>
      (playerStore.currentAdClip = { id, clipThroughUrl: clickThroughUrl }),
    adLoaded: ({ duration }) => {
      const clip = playerStore.currentAdClip
      if (clip) playerStore.currentAdClip = { ...clip, duration }
    },
    adEnded: () => (playerStore.currentAdClip = undefined),
    adplay: () => (playerStore.playerState = PlayerState.PLAY),
    adpause: () => (playerStore.playerState = PlayerState.PAUSED),
    adActivated: ({ clickThroughUrl }) => bus.emit(ZelPlayerUiEvents.AD_CLICKTHROUGH, clickThroughUrl),
  }
}

/** Pauses an advertisement that nobody sees, because the page is hidden. Returns the end of it. */
export function holdHiddenAds(
  { engine, video, playerStore }: Playback,
  configStore: ConfigStore,
): () => void {
  let isHeld = false
  function onVisibility() {
    if (!playerStore.isPlayingAds || !configStore.holdsHiddenAds) return
    if (document.hidden) {
      isHeld = !video.paused
      engine.pause()
    } else if (isHeld) void engine.play()
  }
  document.addEventListener('visibilitychange', onVisibility)
  return () => document.removeEventListener('visibilitychange', onVisibility)
}
