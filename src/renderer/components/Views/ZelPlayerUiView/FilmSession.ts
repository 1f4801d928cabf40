/*
 * Takes a film from opening to leaving and connects the player's events to the controllers.
 * `start` sets up the player while the film's description is still being fetched, then builds the
 * controllers, listens, initializes them and loads the film. From then on the player's events
 * drive the session: `listen` hands them on to controllers, or to the bus where nothing has to be
 * kept. `end` can come at any time, so `start` looks at `isLeft` after its waits before it goes
 * on.
 */
import { i18n } from '@/i18n'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import {
  ContentEvents,
  EventsType,
  ServiceType,
  UserEvents,
  ZelPlayerUiEvents,
  type ChannelTable,
  type ContentData,
} from '@/zelplayerui'
import {
  AudioTrackController,
  TextStyleController,
  TextTrackController,
  VolumeController,
} from './Controllers/choices'
import { FullscreenController } from './Controllers/FullscreenController'
import { MenuController } from './Controllers/MenuController'
import { PlaybackController } from './Controllers/PlaybackController'
import { SizeController } from './Controllers/SizeController'
import type { Player } from './player'

/** How many events of a film are reported: the first and the last ones tell most. */
const KEPT = { first: 50, last: 50 }
const measuredFor = (serverUrl: string) => ({
  enable: true,
  serverUrl,
  recurrentMetricsInterval: 300,
  metricsPostTimeout: 5000,
  eventsFilter: { usage: KEPT, error: KEPT },
})

/**
 * The menu gets the same `FullscreenController` that the session uses, so both work on one
 * full-screen state.
 */
function createControllers(player: Player, video: Video, store: WindowStore) {
  const prefs = store.getters['Parameters/getGlobalParameters']
  const fullscreen = new FullscreenController(player)
  return {
    fullscreen,
    menu: new MenuController(player, fullscreen),
    size: new SizeController(player),
    audio: new AudioTrackController(player, video, store, prefs),
    text: new TextTrackController(player, video, store, prefs),
    style: new TextStyleController(player, video, store),
    volume: new VolumeController(player, store, store.getters['Parameters/getSessionParameters']),
    playback: new PlaybackController(player, video, store, prefs),
  }
}
type Controllers = ReturnType<typeof createControllers>

/** One playback of one film: prepares the player and keeps it in step with window, menu and the user's choices. */
export class FilmSession {
  /**
   * Undefined until the player is ready and the content is there. Before that, `load`,
   * `onLicenseUpdated` and `displayMenu` do nothing, and `end` has no controller to destroy.
   */
  private controllers?: Controllers
  /**
   * Set by `end` and not taken back: another playback needs a new session.
   */
  private isLeft = false

  constructor(
    private readonly player: Player,
    private readonly video: Video,
    private readonly content: Promise<ContentData>,
    private readonly store: WindowStore,
    /** The film is not where it was, or cannot be played from there. */
    private readonly onNotFound: () => void,
  ) {}

  async start(): Promise<void> {
    const { player, video } = this
    const { ENABLE_AUDIO_3D = false, METRICS_URL } = RemoteService.config?.PLAYER ?? {}
    // Before `init`: otherwise the player would load its picture-in-picture button.
    player.enablePipMode(false)
    // Also before: the player's own button is there first, and a press on it would be lost.
    player.addEventListener(EventsType.UserEvent, (...[name]) => {
      // Only this listener acts on the close event. `onUserEvent` lets it fall through to its
      // default, so one press emits one `PLAYER_CLOSE`.
      if (name === UserEvents.ZELPLAYERUI_CLOSE) bus.$emit(Events.PLAYER_CLOSE)
    })
    // Not awaited yet, so that the player prepares itself while the content is on its way. Without
    // a `METRICS_URL` the spread adds nothing and the player gets no `kardoAgentConfig`.
    const isReady = player.init({
      type: ServiceType.ONDEMAND,
      enableBackForBreakpoints: 'sm+',
      enableBackInFullscreen: true,
      emitPlayerTimeUpdate: true,
      useStorageForVolume: false,
      useStorageForCustomSubtitleStyle: false,
      ...(METRICS_URL && { kardoAgentConfig: measuredFor(METRICS_URL) }),
    })
    // If either promise fails, `start` rejects and `onNotFound` is not called. If the user has
    // left by now, no controller exists that could reset the player, so `start` does it itself.
    const [content] = await Promise.all([this.content, isReady])
    // The user can leave the film during each `await`.
    if (this.isLeft) return player.reset()
    player.enable3DAudio(ENABLE_AUDIO_3D)
    player.enableSeekPreview(true)
    player.setContentData(content)
    // One of the three is enough: a film whose new download has not started can still be seeked
    // while `keptFilm` is there.
    player.enableSeek(video.isFinished || video.isStarted || video.keptFilm !== undefined)
    player.setDisabledSeekTooltip(i18n.t('SEEK_DISABLED'))
    player.enableCsaPanel(true)

    // Stored before the next wait, so that `end` can destroy the controllers even while the user
    // is being asked where to start.
    const controllers = (this.controllers = createControllers(player, video, this.store))
    // Listens before the film is loaded, since the metadata event of that load sets the subtitles.
    this.listen(controllers)
    const { menu, fullscreen, size, audio, text, style, volume, playback } = controllers
    // `playback` is left out here because its `initialize` may wait for the user's answer, and
    // `load` needs the position that results.
    for (const controller of [menu, fullscreen, size, audio, text, style, volume]) controller.initialize()
    await playback.initialize()
    // No reset here: `end` has already destroyed `playback`, and that resets the player.
    if (this.isLeft) return
    // An ended rental does not land in this `catch`: `load` passes it to the licence recovery and
    // does not throw.
    await playback.load().catch((error: unknown) => {
      log.error('Cannot play stream : ', error)
      if (!this.isLeft) this.onNotFound()
    })
  }

  /** Loads the film again, from the same start. */
  async load(): Promise<void> {
    // A failure goes to the caller; only the first load, in `start`, turns it into `onNotFound`.
    await this.controllers?.playback.load()
  }

  onLicenseUpdated(): void {
    this.controllers?.playback
      .onLicenseUpdated()
      .catch((error: unknown) => log.error('error reloading after licence update', error))
  }

  displayMenu(event: Event): void {
    this.controllers?.menu
      .displayMenu(event)
      .catch((error: unknown) => log.warn('The menu was not shown: ', error))
  }

  /**
   * Sets `isLeft` first, so that a `start` still waiting stops at its next check. The audio, text,
   * style and volume controllers hold no timer or listener and need no `destroy`.
   */
  end(): void {
    this.isLeft = true
    const { playback, size, menu, fullscreen } = this.controllers ?? {}
    for (const controller of [playback, size, menu, fullscreen]) controller?.destroy()
  }

  private listen(controllers: Controllers): void {
    const { player } = this
    // Name and value stay together in one tuple, so that the `switch` on the name also narrows the
    // type of the value.
    player.addEventListener(EventsType.UserEvent, (...event) => {
      note('onUserEvent', event)
      onUserEvent(controllers, event)
    })
    player.addEventListener(EventsType.ContentEvent, (...event) => {
      note('onContentEvent', event)
      if (event[0] === ContentEvents.VIDEO_END) controllers.playback.onEnded()
    })
    player.addEventListener(EventsType.PlayerEvent, (...event) => {
      note('onPlayerEvent', event)
      onPlayerEvent(controllers, event)
    })
    // Needs no `note`, because `onPlayerError` reports each error itself.
    player.addEventListener(EventsType.PlayerErrorEvent, (error) => controllers.playback.onPlayerError(error))
  }
}

/** Not logged, since they come many times a second. */
const unnoted: readonly string[] = [
  UserEvents.DRAGGING_TIMELINE,
  ContentEvents.VIDEO_PLAYBACK_TIME,
  ZelPlayerUiEvents.PLAYER_CURRENT_TIME,
]

/** Logs the player's events, so that the log shows what led to a failure. */
function note(channel: string, [name, value]: readonly [name: string, value?: unknown]): void {
  // An event without a value is logged with `undefined` in its place, as `JSON.stringify` gives no
  // string for it.
  if (!unnoted.includes(name)) log.info(`${channel}(${name}, ${JSON.stringify(value)})`)
}

function onPlayerEvent(
  { playback, text, menu }: Controllers,
  [name, value]: ChannelTable['playerEvent'],
): void {
  switch (name) {
    case ZelPlayerUiEvents.PLAYER_CURRENT_TIME:
      // Times that arrive after the end are dropped there; otherwise they would overwrite the
      // saved position 0.
      return playback.onTimeupdate(value)
    case ZelPlayerUiEvents.PLAYER_STATE:
      return playback.onPlayerState(value)
    case ZelPlayerUiEvents.PLAYER_LOADED_METADATA:
      // Comes with each load, also after a renewed licence, so the saved subtitle choice is
      // applied again to the new list of tracks.
      playback.onLoadedMetaData()
      return text.applySubtitlesConfig()
    case ZelPlayerUiEvents.VOLUME_MUTE:
      return menu.onPlayerVolumeMute()
    default:
  }
}

/** What the user does in the player, for the controllers and for the statistics. */
function onUserEvent(
  { fullscreen, audio, text, style, volume }: Controllers,
  [name, value]: ChannelTable['userEvent'],
): void {
  // Paired events share one bus event with a flag: play emits `PLAYER_PAUSED` with false, pause
  // with true. Choices that must be saved go through a controller, which emits the bus event as
  // well.
  switch (name) {
    case UserEvents.FULLSCREEN_ENTER:
      return fullscreen.setFullscreen(true)
    case UserEvents.FULLSCREEN_EXIT:
      return fullscreen.setFullscreen(false)
    case UserEvents.STREAM_PLAY:
      return bus.$emit(Events.PLAYER_PAUSED, false)
    case UserEvents.STREAM_PAUSE:
      return bus.$emit(Events.PLAYER_PAUSED, true)
    case UserEvents.SEEK_TIMELINE:
      return bus.$emit(Events.PLAYER_SEEK_TIMELINE)
    case UserEvents.SEEK_QUICK:
      return bus.$emit(Events.PLAYER_QUICK_SEEK, value.forward)
    case UserEvents.INFO_PANEL_SHOW:
      return bus.$emit(Events.PLAYER_INFO_PANEL_SHOW, true)
    case UserEvents.INFO_PANEL_HIDE:
      return bus.$emit(Events.PLAYER_INFO_PANEL_SHOW, false)
    case UserEvents.LANGUAGES_PANEL_SHOW:
      return bus.$emit(Events.PLAYER_LANGUAGE_PANEL_SHOW, true)
    case UserEvents.LANGUAGES_PANEL_HIDE:
      return bus.$emit(Events.PLAYER_LANGUAGE_PANEL_SHOW, false)
    case UserEvents.AUDIO_CHANGE:
      return audio.onAudioChanged(value.track)
    case UserEvents.SUBTITLES_CHANGE:
      return text.onSubtitleChanged(value.track)
    case UserEvents.SUBTITLES_DISABLED:
      return text.onSubtitleDisabled()
    case UserEvents.VOLUME_CHANGE:
      return volume.onVolumeChanged(value.level)
    case UserEvents.VOLUME_MUTE:
      // Passes the mute on to the bus only; the menu follows the player's own `VOLUME_MUTE` in
      // `onPlayerEvent`.
      return volume.onUserVolumeMute(value.muted)
    case UserEvents.AUDIO_3D_TOGGLED:
      return bus.$emit(Events.PLAYER_AUDIO_3D_TOGGLED, value.state)
    case UserEvents.SUBTITLES_FONT_CHANGED:
      return style.onSubtitleFontChanged(value)
    case UserEvents.SUBTITLES_FONT_SIZE_CHANGED:
      return style.onSubtitleFontSizeChanged(value)
    case UserEvents.SUBTITLES_FONT_COLOR_CHANGED:
      return style.onSubtitleFontColorChanged(value)
    case UserEvents.SUBTITLES_BACKGROUND_COLOR_CHANGED:
      return style.onSubtitleBackgroundColorChanged(value)
    case UserEvents.SUBTITLES_DEFAULT_STYLE:
      return style.onSubtitleDefaultStyle()
    default:
  }
}
