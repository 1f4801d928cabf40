/// <reference types="chromecast-caf-sender" />
import type { Emitter, Unsubscribe } from '@/emitter'
import { type CastState, PlayerState, ServiceType } from '../../enumerations'
import { type BusTable, UserEvents, ZelPlayerUiEvents } from '../../events'
import { log } from '../../log'
import type { ConfigStore } from '../../player/ConfigStore'
import type { ContentDataStore } from '../../player/ContentDataStore'
import type { PlayerStore } from '../../player/PlayerStore'
import type { VolumeService } from '../../player/VolumeService'
import type { CastRequest, PlayerStream, TrackInfo } from '../../types'
import { CastController, type CastListener } from './CastController'
import { type ReceiverMedia, toChannel, toContent, toTracks } from './receiver-media'

/** What it uses of the `CoreService`. */
interface Core {
  configStore: ConfigStore
  playerStore: PlayerStore
  contentStore: ContentDataStore
  /**
   * Only needed to silence this player before the receiver takes over.
   */
  playerService: { stop(): void }
  volumeService: VolumeService
  bus: Emitter<BusTable>
}

/**
 * Plays on a cast receiver in place of this player: the receiver does what the user does here, and the stores tell what
 * the receiver plays.
 */
export class CastPlayerService implements CastListener {
  /**
   * Carries the orders to the receiver, and calls back through the `CastListener` methods below.
   */
  private readonly controller: CastController
  /**
   * Bus subscriptions that exist only while a receiver is connected. Otherwise it is empty.
   */
  private subscriptions: Unsubscribe[] = []

  constructor(private readonly core: Core) {
    // The controller only stores the reference here. It first calls back in `initialize`, when
    // this object is complete.
    this.controller = new CastController(this)
  }

  initialize(): void {
    this.controller.initialize()
  }

  /** The receiver goes on by itself. */
  destroy(): void {
    // The user's actions are cut off first, then the reports of the receiver.
    this.unregisterEvents()
    this.controller.destroy()
  }

  /** Id of the application that the receiver runs. */
  get castAppId(): string {
    return this.core.configStore.castAppId
  }

  /**
   * The local player stops before the request goes out, so the film doesn't run in both places.
   * BUFFERING stays until `begin` sees the request settle. The returned promise does not reject
   * when loading fails.
   */
  load({ url }: PlayerStream): Promise<void> {
    log.info('cast::load')
    this.core.playerService.stop()
    this.core.playerStore.playerState = PlayerState.BUFFERING
    return this.begin(this.controller.loadMedia(new chrome.cast.media.MediaInfo(url, 'application/dash+xml')))
  }

  /** A title that the receiver knows how to find. */
  cast(request: CastRequest): Promise<void> {
    log.info('cast::cast')
    this.core.playerService.stop()
    // Unlike `load`, this sets no BUFFERING. The state changes when the receiver has answered.
    return this.begin(this.controller.loadTalvekMedia(request))
  }

  /**
   * STOPPED is set only after the receiver has confirmed. If it fails, the state stays, since the
   * film may still be running.
   */
  async stop(): Promise<void> {
    try {
      await this.controller.stop()
      this.core.playerStore.playerState = PlayerState.STOPPED
    } catch (reason) {
      log.error('cast::stop ', reason)
    }
  }

  /** With `audio` alone the subtitles stay as they are; with neither `audio` nor `text` they are switched off. */
  changeTracks(audio?: TrackInfo, text?: TrackInfo): void {
    const { currentAudioTrack, currentTextTrack, textEnabled } = this.core.playerStore
    // With sound 1 on, choosing subtitles 8 gives [1, 8]. Choosing sound 2 then keeps them, [2,
    // 8], as long as `textEnabled` is set. A call without arguments leaves [2]. The sound comes
    // first because `toTracks` reads the ids in that order.
    const tracks = [audio ?? currentAudioTrack, text ?? (audio && textEnabled ? currentTextTrack : undefined)]
    // A missing track yields an empty array and disappears, while an index of 0 is kept.
    this.controller.changeTracks(tracks.flatMap((track) => track?.index ?? []))
  }

  /** Passes on to the receiver what the user does. */
  registerEvents(): void {
    const { bus, playerStore } = this.core
    // The old list is overwritten, not ended. `unregisterEvents` must have run before, or the
    // earlier subscriptions could no longer be removed and each action would reach the receiver
    // twice.
    this.subscriptions = [
      bus.on(UserEvents.STREAM_PAUSE, () => {
        // Pause and play both send the same toggle, as the remote player has no separate calls.
        // The store is set at once, without waiting for the receiver's report.
        this.controller.playOrPause()
        playerStore.playerState = PlayerState.PAUSED
      }),
      bus.on(UserEvents.STREAM_PLAY, () => {
        this.controller.playOrPause()
        playerStore.playerState = PlayerState.PLAY
      }),
      bus.on(UserEvents.VOLUME_MUTE, () => this.controller.muteOrUnmute()),
      bus.on(UserEvents.VOLUME_CHANGE, ({ level }) => this.controller.setVolume(level)),
      bus.on(UserEvents.SEEK_TIMELINE, ({ value = 0 }) => {
        // `value` is a percentage: 25 of a film of 200 seconds seeks to 50. An infinite or unknown
        // duration has no such point, so nothing is sent.
        if (Number.isFinite(playerStore.duration)) this.controller.seek((value * playerStore.duration) / 100)
      }),
      bus.on(UserEvents.SEEK_QUICK, ({ forward, value }) => {
        // Here `value` is in seconds. At 95 of 100, a jump of 10 forward aims at 105 and is held
        // at 100. Likewise the start is never passed.
        const target = (playerStore.currentTime || 0) + (forward ? value : -value)
        playerStore.currentTime = Math.min(Math.max(target, 0), playerStore.duration)
        // The store already holds the new time, so a second quick jump adds to the first even if
        // the receiver has not reported yet.
        this.controller.seek(playerStore.currentTime)
      }),
    ]
  }

  unregisterEvents(): void {
    // Can be called repeatedly, since the list is emptied as it is run.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe()
  }

  updateState(state: CastState): void {
    const { configStore, volumeService, bus } = this.core
    // Stored first, because `isCasting` is asked right after it.
    configStore.castState = state
    // The receiver's volume goes with it.
    if (!configStore.isCasting) volumeService.takeIn()
    // Comes last, so listeners on the bus find the stores already up to date.
    bus.emit(ZelPlayerUiEvents.CAST_STATE_CHANGED, state)
  }

  /** What the receiver plays, and the ids of the tracks that are on. */
  updateMedia(media?: ReceiverMedia | null, activeTrackIds?: readonly number[] | null): void {
    // Without media only the channel and the content are cleared. Duration, service type and
    // tracks keep their last values.
    const { configStore, playerStore, contentStore } = this.core
    contentStore.currentChannel = media ? toChannel(media) : null
    contentStore.content = media ? toContent(media) : null
    if (!media) return
    // The framework allows `null` for the duration, which the cast passes over.
    playerStore.duration = media.duration as number
    const { LIVE } = chrome.cast.media.StreamType
    // Whatever is not LIVE counts as on demand.
    configStore.serviceType = media.streamType === LIVE ? ServiceType.LIVE : ServiceType.ONDEMAND
    const active = activeTrackIds ?? []
    Object.assign(playerStore, toTracks(media, active))
    // The first id is the sound, so subtitles are on only when there is a second: [1, 8] has them,
    // [1] does not.
    playerStore.textEnabled = active.length > 1
  }

  setCurrentTime(time: number): void {
    this.core.playerStore.currentTime = time
  }

  onPlayingBreakChanged(isPlayingBreak: boolean): void {
    this.core.playerStore.isPlayingAds = isPlayingBreak
  }

  onPauseChanged(isPaused: boolean): void {
    this.core.playerStore.playerState = isPaused ? PlayerState.PAUSED : PlayerState.PLAY
  }

  onVolumeChanged(level: number): void {
    // Written straight to the store. Emitting VOLUME_CHANGE instead would send the level back to
    // the receiver.
    this.core.playerStore.volume = level
  }

  onVolumeMuted(muted: boolean): void {
    this.core.playerStore.muted = muted
  }

  onPlayerStateChanged(state: chrome.cast.media.PlayerState | null): void {
    // Playing and pausing arrive through `onPauseChanged`. IDLE is the one state that means the
    // film is over, whether it ended, was stopped or failed.
    if (state !== chrome.cast.media.PlayerState.IDLE) return
    this.core.playerStore.playerState = PlayerState.STOPPED
    this.updateMedia(null)
  }

  /**
   * Text that is no JSON is logged and goes no further, so hosts only receive parsed errors.
   */
  onCastError(message: string): void {
    try {
      this.core.bus.emit(ZelPlayerUiEvents.CAST_ERROR, JSON.parse(message))
    } catch {
      log.error('cast - the receiver reports an error that is no JSON: ', message)
    }
  }

  /**
   * Takes a request that is already under way and turns its outcome into a player state. It
   * swallows the rejection, so callers learn of a failure from STOPPED and not from the promise.
   */
  private async begin(loaded: Promise<void>): Promise<void> {
    try {
      await loaded
      this.core.playerStore.playerState = PlayerState.PLAY
    } catch (reason) {
      log.error('cast ', reason)
      this.core.playerStore.playerState = PlayerState.STOPPED
    }
  }
}
