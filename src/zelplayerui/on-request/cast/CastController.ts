/// <reference types="chromecast-caf-sender" />
import type { CastState } from '../../enumerations'
import { log } from '../../log'
import type { CastRequest } from '../../types'
import type { ReceiverMedia } from './receiver-media'

/** The channel on which the receiver reports its errors, as JSON. */
const ERRORS = 'urn:x-cast:com.talvek.cast.media'

/**
 * Since `never` fits into every parameter type, a function for one particular event can be passed
 * here without a cast.
 */
type Listener = (event: never) => void
/**
 * The part that the cast context, the remote player controller and a cast session have in common.
 * `listen` treats them alike through it.
 */
interface Source {
  addEventListener(type: string, listener: Listener): void
  removeEventListener(type: string, listener: Listener): void
}

/** What the receiver reports, and the user's part in it. */
export interface CastListener {
  /**
   * Read once, in `initialize`. An empty id selects the default media receiver.
   */
  readonly castAppId: string
  /**
   * Called on entering CONNECTED, with `unregisterEvents` called just before it, so an
   * implementation may assume that nothing is registered.
   */
  registerEvents(): void
  unregisterEvents(): void
  updateState(state: CastState): void
  /**
   * `null` means that the session has ended and nothing is shown any more. The ids are those of
   * the tracks that are switched on.
   */
  updateMedia(media?: ReceiverMedia | null, activeTrackIds?: readonly number[] | null): void
  setCurrentTime(time: number): void
  onPlayingBreakChanged(isPlayingBreak: boolean): void
  onPauseChanged(isPaused: boolean): void
  /**
   * From 0 to 1, rounded to two decimals. The report that follows `setVolume` is held back.
   */
  onVolumeChanged(level: number): void
  onVolumeMuted(muted: boolean): void
  onPlayerStateChanged(state: chrome.cast.media.PlayerState | null): void
  /**
   * Gets the raw text of the message, so parsing it, and coping with text that can't be parsed, is
   * the listener's part.
   */
  onCastError(message: string): void
}

/** Connects `CastPlayerService` with the cast framework, which the host's page has loaded. */
export class CastController {
  /**
   * One context serves the whole page, so a session may already exist here. The field initialisers
   * use the global `cast`, hence the framework has to be loaded before an instance is made.
   */
  private readonly context = cast.framework.CastContext.getInstance()
  private readonly player = new cast.framework.RemotePlayer()
  /**
   * Tied to `player`: it writes the receiver's state into that object and takes the wanted volume
   * and time from it. This is why `setVolume` and `seek` fill in a field first.
   */
  private readonly remote = new cast.framework.RemotePlayerController(this.player)
  /** The volume was set from here, and the receiver is about to report it back. */
  private isOwnVolume = false
  /**
   * Functions that remove the listeners on the context and on the remote player. They run once, in
   * `destroy`.
   */
  private readonly endings: (() => void)[] = []
  /**
   * The same for the listeners on the current session, which go at every change of the cast state.
   */
  private readonly endingsOfSession: (() => void)[] = []

  constructor(private readonly service: CastListener) {}

  /**
   * Sets the options, subscribes, and then reports the present state by hand, because the events
   * tell only of later changes. A second call would subscribe everything twice.
   */
  initialize(): void {
    const { service } = this
    const { CastContextEventType, RemotePlayerEventType } = cast.framework
    // `||` rather than `??`, so that an empty id also falls back to the default receiver.
    // ORIGIN_SCOPED rejoins a session that was started with the same application id from the same
    // origin.
    this.context.setOptions({
      receiverApplicationId: service.castAppId || chrome.cast.media.DEFAULT_MEDIA_RECEIVER_APP_ID,
      autoJoinPolicy: chrome.cast.AutoJoinPolicy.ORIGIN_SCOPED,
    })
    this.listen(
      this.context,
      CastContextEventType.CAST_STATE_CHANGED,
      (event: cast.framework.CastStateEventData) => {
        log.info('[Cast]', event)
        // The state is read from the context and not from the event, so `initialize` can take the
        // same path without one.
        this.onState()
      },
    )
    this.listen(
      this.context,
      CastContextEventType.SESSION_STATE_CHANGED,
      (event: cast.framework.SessionStateEventData) => this.onSessionState(event),
    )
    const { CURRENT_TIME_CHANGED, MEDIA_INFO_CHANGED, ANY_CHANGE } = RemotePlayerEventType
    this.listen(this.remote, CURRENT_TIME_CHANGED, () => {
      // Without loaded media the time belongs to no film, and the service keeps the last one it
      // was given.
      if (this.player.isMediaLoaded) service.setCurrentTime(this.player.currentTime)
    })
    this.listen(this.remote, MEDIA_INFO_CHANGED, () => {
      // The film comes from the remote player but the active tracks only from the media session,
      // so both must be there.
      if (this.player.mediaInfo && this.media) {
        service.updateMedia(this.player.mediaInfo, this.media.activeTrackIds)
      }
    })
    // One subscription covers the simple fields. `onChange` sorts them by name.
    this.listen(this.remote, ANY_CHANGE, (event: cast.framework.RemotePlayerChangedEvent) =>
      this.onChange(event),
    )
    // A session may have begun under another player of the page.
    this.onState()
    // Does nothing when there is no session or no media in it.
    this.showMedia()
  }

  /** The receiver goes on without this player. */
  destroy(): void {
    // Only listeners are removed. The session itself is not ended, which is what leaves the
    // receiver playing.
    this.leaveSession()
    for (const end of this.endings.splice(0)) end()
  }

  getCastState(): CastState {
    // The template literal turns the framework's enum member into its plain string, which
    // `CastState` is made of.
    return `${this.context.getCastState()}` as const
  }

  /**
   * Rejects when there is no session or when the receiver refuses the film.
   */
  loadMedia(info: chrome.cast.media.MediaInfo): Promise<void> {
    return this.load(new chrome.cast.media.LoadRequest(info))
  }

  /**
   * The entity is sent twice: as the content id, which a media info needs, and as a field of its
   * own.
   */
  loadTalvekMedia({ entity, credentials, currentTime, customData }: CastRequest): Promise<void> {
    const info = Object.assign(new chrome.cast.media.MediaInfo(entity, 'application/dash+xml'), { entity })
    const request = new chrome.cast.media.LoadRequest(info)
    // `Object.assign` skips `undefined`, 0 and empty strings, so a falsy option leaves no field
    // behind. A `currentTime` of 0 is therefore not sent at all.
    return this.load(
      Object.assign(
        request,
        credentials && { credentials },
        currentTime && { currentTime },
        customData && { customData },
      ),
    )
  }

  playOrPause(): void {
    this.remote.playOrPause()
  }

  muteOrUnmute(): void {
    this.remote.muteOrUnmute()
  }

  /**
   * The level goes from 0 to 1. The flag is raised before the call, or a report that arrives
   * during it would count as a change made at the receiver.
   */
  setVolume(level: number): void {
    this.player.volumeLevel = level
    this.isOwnVolume = true
    this.remote.setVolumeLevel()
  }

  /** Seconds. */
  seek(time: number): void {
    // `seek` takes no argument, it goes to the time that stands in `player`.
    this.player.currentTime = time
    this.remote.seek()
  }

  /**
   * Resolves quietly when no media is playing, but rejects without a session or when the receiver
   * refuses, so the caller can tell that the film goes on.
   */
  async stop(): Promise<void> {
    const media = this.requireSession().getMediaSession()
    if (!media) return
    // `media.stop` works with callbacks. The promise lets callers wait for the receiver's answer.
    await new Promise<void>((resolve, reject) =>
      media.stop(new chrome.cast.media.StopRequest(), resolve, reject),
    ).catch((error: unknown) => {
      log.error('CastController - Error stop ', error)
      throw error
    })
    log.info('CastController - Stop ok')
  }

  /**
   * The ids replace the whole set of active tracks. A track that should stay on has to be among
   * them.
   */
  changeTracks(ids: number[]): void {
    // Kept in a constant because the getter looks the media up anew each time. The callback must
    // report on the film whose tracks were changed.
    const { media } = this
    media?.editTracksInfo(
      new chrome.cast.media.EditTracksInfoRequest(ids),
      () => {
        log.info('tracks changed')
        // The framework sends no event for this, since the film is the same.
        if (media.media) this.service.updateMedia(media.media, ids)
      },
      (error) => log.error('error tracks changed', error),
    )
  }

  /**
   * Not cached, as both the session and its media can change at any time.
   */
  private get media(): chrome.cast.media.Media | null | undefined {
    return this.context.getCurrentSession()?.getMediaSession()
  }

  private requireSession(): cast.framework.CastSession {
    const session = this.context.getCurrentSession()
    if (!session) throw new Error('No current cast session')
    return session
  }

  /**
   * Being async, it turns the error of a missing session into a rejection. That case is not logged
   * here, since the check stands before the `try`.
   */
  private async load(request: chrome.cast.media.LoadRequest): Promise<void> {
    const session = this.requireSession()
    try {
      await session.loadMedia(request)
    } catch (error) {
      log.error('Error code: ', error)
      throw error
    }
    log.info('Load succeed')
  }

  /**
   * Clears everything that hangs on the connection before setting it up again. In CONNECTED,
   * CONNECTING, CONNECTED the second step removes the listeners and the third adds one new set.
   */
  private onState(): void {
    const state = this.getCastState()
    this.service.updateState(state)
    this.service.unregisterEvents()
    // A lost connection comes back with the same session, which would get its listeners twice.
    this.leaveSession()
    if (state !== 'CONNECTED') return
    this.service.registerEvents()
    const session = this.context.getCurrentSession()
    if (session) this.followSession(session)
  }

  /**
   * The four session events are only logged. The message listener is the one that has an effect,
   * as it brings the receiver's errors to the service.
   */
  private followSession(session: cast.framework.CastSession): void {
    const {
      APPLICATION_STATUS_CHANGED,
      APPLICATION_METADATA_CHANGED,
      ACTIVE_INPUT_STATE_CHANGED,
      MEDIA_SESSION,
    } = cast.framework.SessionEventType
    for (const type of [
      APPLICATION_STATUS_CHANGED,
      APPLICATION_METADATA_CHANGED,
      ACTIVE_INPUT_STATE_CHANGED,
      MEDIA_SESSION,
    ]) {
      this.listen(session, type, (event: unknown) => log.info('[Cast]', event), this.endingsOfSession)
    }
    // Kept under a name because removal needs the very same function. The first argument is the
    // channel.
    const onMessage = (_: string, message: string) => this.service.onCastError(message)
    session.addMessageListener(ERRORS, onMessage)
    this.endingsOfSession.push(() => session.removeMessageListener(ERRORS, onMessage))
  }

  private leaveSession(): void {
    // `splice(0)` empties the list while handing it over, so each ending runs once even if this is
    // called again.
    for (const end of this.endingsOfSession.splice(0)) end()
  }

  /**
   * A resumed session may already be playing something, so its media is fetched. An ended one
   * clears what is shown.
   */
  private onSessionState(event: cast.framework.SessionStateEventData): void {
    log.info('[Cast]', event)
    const { SESSION_ENDED, SESSION_RESUMED } = cast.framework.SessionState
    if (event.sessionState === SESSION_ENDED) this.service.updateMedia(null)
    if (event.sessionState === SESSION_RESUMED) this.showMedia()
  }

  private showMedia(): void {
    if (this.media) this.service.updateMedia(this.media.media, this.media.activeTrackIds)
  }

  /**
   * Fields not named here are ignored. Time and media info have listeners of their own in
   * `initialize`.
   */
  private onChange({ field, value }: cast.framework.RemotePlayerChangedEvent): void {
    const { service } = this
    if (field === 'isPlayingBreak') service.onPlayingBreakChanged(value)
    if (field === 'isPaused') service.onPauseChanged(value)
    if (field === 'isMuted') service.onVolumeMuted(value)
    if (field === 'playerState') service.onPlayerStateChanged(value)
    if (field === 'volumeLevel') {
      // 0.456 becomes 45.6, then 46, and is reported as 0.46.
      if (!this.isOwnVolume) service.onVolumeChanged(Math.round(100 * value) / 100)
      // The flag covers a single report. The next change counts as the receiver's again.
      this.isOwnVolume = false
    }
  }

  /** Listens until `endings` run: those of the player, or those of the session. */
  private listen<Event>(
    source: object,
    type: string,
    listener: (event: Event) => void,
    endings = this.endings,
  ): void {
    // The framework types the event names of each class differently, which one generic method
    // can't express. The caller has to match `type` and `Event`.
    const target = source as Source
    target.addEventListener(type, listener)
    endings.push(() => target.removeEventListener(type, listener))
  }
}
