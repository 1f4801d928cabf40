/*
 * Builds the object through which a host controls one player. Its methods are thin: some forward
 * to a service or to one of the parts, others write a store property that the rest of the player
 * reads. Calls that need the engine or the volume go through `player()` and `volume()`, which
 * check for `init` first, while plain settings can be made before it. `stop` and `reset` touch
 * several parts at once, and their steps are ordered.
 */
import type { CoreService } from '../CoreService'
import type { AudioKind, EventOrigin, LogLevel, MediaType, ServiceType, TextKind } from '../enumerations'
import { log } from '../log'
import type {
  BitrateLevel,
  CastRequest,
  ChannelData,
  ContentData,
  HostAction,
  InfoDisplayConfiguration,
  MessageBoxOptions,
  Playlist,
  PlayerStream,
  SubtitleStyle,
  TrackInfo,
} from '../types'
import { zelplayeruiVersion } from '../version'
import type { Activity } from './Activity'
import type { Casting } from './Casting'
import type { Fullscreen } from './Fullscreen'
import type { Loading } from './Loading'
import type { PlaylistPlayer } from './PlaylistPlayer'

/**
 * The parts that work together behind the operations. The two elements come as functions, since
 * they can be null at one moment and present at another.
 */
interface Parts {
  loading: Loading
  playlist: PlaylistPlayer
  casting: Casting
  activity: Activity
  fullscreen: Fullscreen
  video: () => HTMLVideoElement | null
  /** The element in which the engine shows developers what it does. */
  debug: () => HTMLElement | null
}

/** Everything that a host can ask of a player. What needs `init` throws before it. */
export function publicOperations(
  core: CoreService,
  { loading, playlist, casting, activity, fullscreen, video, debug }: Parts,
) {
  const { configStore, customUiStore, playerStore, contentStore, ui } = core
  const { eventService, messageBoxService, customSubtitlesService, volumeService } = core

  /** Throws before `init`, because there is no engine yet. */
  const player = () => {
    loading.check()
    return core.playerService
  }
  // The same check as in `player`, so reading or setting the volume before `init` throws too.
  const volume = () => {
    loading.check()
    return volumeService
  }
  const stop = () => {
    // Comes first so that a call before `init` throws before anything has been changed.
    const service = player()
    // Gives up a stream that is still awaited; otherwise its address could arrive after the stop
    // and start the film.
    loading.overtake()
    // The receiver's answer is not awaited, and the local engine is stopped in the same call.
    void core.receiver?.stop()
    service.stop()
    core.csaPanelService.dismiss()
  }
  const stepVolume = (louder: boolean) => {
    loading.check()
    // Shows the volume even while a panel is open, unlike the arrow keys in `connectCommands`.
    activity.activateVolume()
    volumeService.step(louder)
  }

  // The type of the public interface is inferred from this object, so adding, renaming or removing
  // a member changes what hosts can call.
  return {
    init: loading.init.bind(loading),
    // One of the calls that work before `init`, so a host can ask this first.
    isInitialized: () => ui.isInitialized,
    load: (stream: PlayerStream) => loading.load(stream),
    reload: (stream: PlayerStream) => loading.reload(stream),
    play() {
      loading.check()
      // The promise is dropped, so the host gets no result from the call itself.
      void loading.play()
    },
    pause: () => player().pause(),
    /** Seconds. */
    seek: (position: number) => player().seek(position),
    stop,
    /** The answer to PLAYER_LIVE_MANIFEST_UPDATE. */
    updateManifestUrl: (url: string) => player().updateManifestUrl(url),
    /** Ends the player, which can then be initialised anew. */
    reset() {
      // Runs first, while the receiver can still be told to stop; casting ends further down. It
      // also makes `reset` throw before `init`.
      stop()
      log.debug('ZelPlayerUI - reset')
      // Not awaited: the steps below run at once, whether or not the engine has finished.
      void core.playerService.reset()
      casting.end()
      core.binauralService.reset()
      volumeService.reset()
      core.resetStores()
      fullscreen.takeIn()
      ui.closePanels()
      messageBoxService.dismissMessageBox()
    },
    // This and the next two read the store instead of the engine, and so do not throw before
    // `init`.
    getPlayerState: () => playerStore.playerState,
    getCurrentTime: () => playerStore.currentTime,
    getDuration: () => playerStore.duration,
    getVideoElement: video,

    getTracksForType: (type: MediaType) => player().getTracksForType(type),
    getSelectedTrackForType: (type: MediaType) => player().getSelectedTrackForType(type),
    selectTrack: (track: TrackInfo) => player().selectTrack(track),
    /** For the films that are loaded from now on, as is `setDefaultTextLanguage`. */
    setDefaultAudioLanguage: (lang?: string, kind?: AudioKind) =>
      player().setDefaultAudioLanguage(lang, kind),
    setDefaultTextLanguage: (lang?: string, kind?: TextKind) => player().setDefaultTextLanguage(lang, kind),
    // Passing false clears the default text language. Passing true only checks for `init`: to have
    // subtitles again the host names a language with `setDefaultTextLanguage`.
    setDefaultTextEnabled(enabled: boolean) {
      const service = player()
      if (!enabled) service.setDefaultTextLanguage(undefined)
    },
    isTextEnabled: () => player().isTextEnabled(),
    enableText: (enabled: boolean) => player().enableText(enabled),
    // Throws before `init` as well, because the saved preferences belong to the engine's service.
    enableLastMediaSettingsCaching: (enabled: boolean, key?: string) =>
      player().preferredTracks.enableSaving(enabled, key),

    getSubtitleStyle: () => customSubtitlesService.getSubtitleStyle(),
    setSubtitleStyle: (style: SubtitleStyle) => customSubtitlesService.setSubtitleStyle(style),

    getVolume: () => volume().volumeLevel,
    // `void` keeps the assigned value from becoming the result, here and in the setters below.
    setVolume: (level: number) => void (volume().volumeLevel = level),
    increaseVolume: () => stepVolume(true),
    decreaseVolume: () => stepVolume(false),
    getMute: () => volume().muted,
    setMute: (muted: boolean) => void (volume().muted = muted),
    /** Offers 3D audio to the user if the machine can play it. */
    enable3DAudio(enabled: boolean) {
      // Switching off only clears this flag; switching on also starts the service, without waiting
      // for it.
      configStore.binauralEnabled = enabled
      if (enabled) void core.binauralService.initialize()
    },

    setPlayerConfig: (configuration: Parameters<typeof core.playerService.setConfig>[0]) =>
      player().setConfig(configuration),
    /** The media engine's log has a scale of its own: 0 is nothing, 5 everything. */
    setPlayerLogLevel: (level: number) => player().setLogLevel(level),
    // The element is looked up at each call, so it may have appeared since the last one.
    showPlayerDebug: (shown: boolean) => player().showDebug(shown, debug()),
    // The log is shared by the module, so the level holds for every player on the page that uses
    // it.
    setLogLevel: (level: LogLevel) => void (log.level = level),
    getVersion: zelplayeruiVersion,

    // While something is cast, the receiver says what plays, and the next four setters do nothing.
    /** Does nothing when `content` is the object that is already set. */
    setContentData: (content: ContentData) => void (core.receiver || (contentStore.content = content)),
    getContentData: () => contentStore.content,
    setCurrentChannelData: (channel: ChannelData) =>
      void (core.receiver || (contentStore.currentChannel = channel)),
    getCurrentChannelData: () => contentStore.currentChannel,
    // The right side of `||` is evaluated only without a receiver, which is how the assignment is
    // skipped during a cast.
    setChannelsData: (channels: ChannelData[]) => void (core.receiver || (contentStore.channels = channels)),
    getChannelsData: () => contentStore.channels,
    // Null takes the playlist away.
    setPlaylist: (playlist: Playlist | null) => void (core.receiver || (contentStore.playlist = playlist)),
    getPlaylist: () => contentStore.playlist,
    /** Plays the video at `index` of the playlist, or the first one. */
    loadPlaylist: (index?: number) => playlist.loadPlaylist(index),
    // With three items the answer is 1 while the first one plays, null during the last, and 0 when
    // the current content is not in the list.
    getNextPlaylistIndex: () => playlist.getNextPlaylistIndex(),
    /** Seconds. */
    setClockOffset: (offset: number) => void (contentStore.clockOffset = offset),
    getClockOffset: () => contentStore.clockOffset,
    setInfoDisplayConfiguration: (configuration: InfoDisplayConfiguration) =>
      void (configStore.infoDisplayConfiguration = configuration),

    addEventListener: eventService.on.bind(eventService) as typeof eventService.on,
    removeEventListener: eventService.off.bind(eventService) as typeof eventService.off,

    getServiceType: () => configStore.serviceType,
    // Takes effect with the next key or button, because the commands look up the service type at
    // each event.
    setServiceType: (type: ServiceType) => void (configStore.serviceType = type),
    // A quick seek looks at this flag before it marks the interface as seeking; `seek` above
    // passes its position on without consulting it.
    enableSeek: (enabled: boolean) => void (playerStore.canSeek = enabled),
    isSeekEnabled: () => playerStore.canSeek,
    /** Tells the user why he cannot seek. */
    setDisabledSeekTooltip: (text: string) => void (playerStore.disabledSeekTooltip = text),
    getDisabledSeekTooltip: () => playerStore.disabledSeekTooltip,
    enableSeekPreview: (enabled: boolean) => void (playerStore.canSeekPreview = enabled),
    isSeekPreviewEnabled: () => playerStore.canSeekPreview,
    enablePauseOnDragging: (enabled: boolean) => void (playerStore.pauseOnDragging = enabled),
    isPauseOnFraggingEnabled: () => playerStore.pauseOnDragging,
    enableCsaPanel: (enabled: boolean) => void (configStore.csaPanelEnabled = enabled),

    // Also decides about the R key, which opens the info panel only while this button is wanted.
    showInfoPanelButton: (shown: boolean) => void (customUiStore.showInfoPanelButton = shown),
    showNextButton(shown: boolean, text?: string) {
      ui.showNextButton = shown
      // A missing or empty text keeps the earlier one: after a call with true and 'Next', hiding
      // the button and showing it again without a text still gives 'Next'.
      if (text) ui.nextButtonText = text
    },
    closePanels: (origin?: EventOrigin) => ui.closePanels(origin),
    focusPlayer: (bare?: boolean) => activity.focusPlayer(bare),
    // The same call that a quick seek makes to show where the film is.
    displayInfoBanner: () => activity.activate(false),

    addControlBarAction: (action: HostAction) => customUiStore.addControlBarAction(action),
    // Removal goes by id, so the host has to remember the id of an action it may want to take
    // back.
    removeControlBarAction: (id: string) => customUiStore.removeControlBarAction(id),
    resetControlBarAction: () => customUiStore.resetControlBarAction(),
    addHeaderAction: (action: HostAction) => customUiStore.addHeaderAction(action),
    removeHeaderAction: (id: string) => customUiStore.removeHeaderAction(id),
    resetHeaderAction: () => customUiStore.resetHeaderAction(),

    popin: (options: MessageBoxOptions) => messageBoxService.popin(options),
    error: (options: MessageBoxOptions) => messageBoxService.error(options),
    warn: (options: MessageBoxOptions) => messageBoxService.warn(options),
    info: (options: MessageBoxOptions) => messageBoxService.info(options),
    dismissMessageBox: () => messageBoxService.dismissMessageBox(),
    /** Messages cover this element of the host's, instead of the player alone. It has to be positioned. */
    setWindowRootElement: (element?: HTMLElement) => void (messageBoxService.windowRootElement = element),

    enableFullscreenMode: (enabled: boolean) => void (configStore.fullscreenModeEnabled = enabled),
    setFullscreenMode: (wanted: boolean) => fullscreen.set(wanted),
    isFullscreenMode: () => configStore.isFullscreen,
    /** The host makes its own window fullscreen, and tells with `setApplicationFullscreen`. */
    enableFullscreenByApplication: (enabled: boolean) => void (configStore.fullscreenByApplication = enabled),
    // Records the state and changes no window; the host calls it once its own window has changed.
    setApplicationFullscreen: (isFullscreen: boolean) => void (configStore.isFullscreen = isFullscreen),
    enablePipMode: (enabled: boolean) => void (configStore.pipModeEnabled = enabled),
    setPipMode: (wanted: boolean) => fullscreen.setPip(wanted),
    isPipMode: () => configStore.isPip,

    enableRecord: (enabled: boolean) => void (configStore.isRecordEnabled = enabled),
    isRecordEnabled: () => configStore.isRecordEnabled,
    // Sets the state that is shown and starts no recording itself.
    setIsRecording: (isRecording: boolean) => void (configStore.isRecording = isRecording),
    getIsRecording: () => configStore.isRecording,
    enableBitrateLevel: (enabled: boolean) => void (configStore.isBitrateLevelEnabled = enabled),
    isBitrateLevelEnabled: () => configStore.isBitrateLevelEnabled,
    setBitrateLevelConfig(levels: BitrateLevel[], defaultId: string, minimumId: string) {
      // The list and both ids are stored as given. Nothing here checks that the ids occur in the
      // list, so the host has to pass matching ones.
      configStore.bitrateLevelList = levels
      configStore.defaultBitrateLevelId = defaultId
      configStore.minBitrateLevelId = minimumId
    },
    resetBitrateLevelConfig: () => configStore.resetBitrateLevelConfig(),
    getBitrateLevelList: () => configStore.bitrateLevelList,
    getCurrentBitrateLevelId: () => configStore.currentBitrateLevelId,

    /** For a page that has the cast framework, or is about to load it. */
    enableCast: (receiverId?: string) => casting.enable(receiverId),
    getCastState: () => configStore.castState,
    cast(request: CastRequest) {
      // Thrown at once, so the host can catch it around the call. What goes wrong later in the
      // cast does not come back this way, because the promise is dropped.
      if (!core.receiver) throw new Error('You can not cast stream if no cast session is found')
      void core.receiver.cast(request)
    },
  }
}
