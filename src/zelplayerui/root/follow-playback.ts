import { onScopeDispose, watch } from 'vue'
import type { CoreService } from '../CoreService'
import { PlayerState } from '../enumerations'
import { ContentEvents, ZelPlayerUiEvents } from '../events'
import type { Activity } from './Activity'
import type { Loading } from './Loading'

/** Milliseconds after which a seek is over for the interface, whether the film plays, waits or is paused by then. */
const SEEKING_ENDS = 2000

/** Tells the host what the film does, and keeps the interface in step with it. Called in `setup`. */
export function followPlayback(
  { ui, configStore, playerStore, playerService, contentStore, messageBoxService, bus }: CoreService,
  { activity, loading }: { activity: Activity; loading: Loading },
): void {
  let seeking: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(seeking))

  watch(
    () => playerStore.playerState,
    (state) => {
      if (state === PlayerState.PLAY) ui.canPlay = ui.showVideo = true
      if (state === PlayerState.PLAYING) ui.showLaunchingImg = false
      if (ui.isSeeking && (state === PlayerState.PLAYING || state === PlayerState.BUFFERING)) {
        clearTimeout(seeking)
        seeking = setTimeout(() => (ui.isSeeking = false), SEEKING_ENDS)
      }
      bus.emit(ZelPlayerUiEvents.PLAYER_STATE, state)
    },
    { immediate: true },
  )

  watch(
    () => playerStore.currentTime,
    (time) => {
      // Until the film plays, `currentTime` is only where it is to begin, which must not count as watched.
      if (!configStore.isCasting && !playerService.isPlaybackInitialized()) return
      if (loading.emitPlayerTimeUpdate) bus.emit(ZelPlayerUiEvents.PLAYER_CURRENT_TIME, time)
      if (configStore.isLive || !contentStore.content) return
      bus.emit(ContentEvents.VIDEO_PLAYBACK_TIME, { id: contentStore.content.id, time })
    },
  )

  /** The film is paused, because a panel covers the whole player. */
  let isHeld = false
  watch(
    () => ui.showFullscreenPanel,
    (isCovered) => {
      if (isCovered) activity.cancel()
      if (isCovered && configStore.isOnDemand && playerStore.playerState === PlayerState.PLAYING) {
        isHeld = true
        playerService.pause()
      } else if (!isCovered && isHeld) {
        isHeld = false
        if (ui.isInitialized) void loading.play()
      }
    },
  )

  watch(
    () => messageBoxService.isMessageBoxDisplayed,
    (isDisplayed) => isDisplayed && ui.closePanels(),
  )
  watch(
    () => playerStore.isPlayingAds,
    (isPlayingAds) => isPlayingAds && (ui.showLaunchingImg = false),
  )
}
