/*
 * Registers listeners on the shared bus that turn keys, buttons and user actions into calls on the
 * player, the seek and volume services and the interface state. The service type, the receiver and
 * the panels are looked up when an event arrives, so one registration stays right when they
 * change. Left and right end in a channel change for a live service and in a quick seek for a
 * film. The returned `step` offers that same choice to callers outside the bus.
 */
import type { CoreService } from '../CoreService'
import { EventOrigin, PlayerState } from '../enumerations'
import { BusEvents, UserEvents } from '../events'
import { getEventOrigin } from '../player/origin'
import type { Activity } from './Activity'
import type { Fullscreen } from './Fullscreen'

/** A film is sent on or back by some seconds; a live service changes its channel. */
export type Step = (forward: boolean, origin: EventOrigin) => void

/** Connects keys and controls with what they do to the player. */
export function connectCommands(
  core: CoreService,
  {
    activity,
    fullscreen,
    root,
  }: { activity: Activity; fullscreen: Fullscreen; root: () => HTMLElement | null },
): { step: Step } {
  const { bus, ui, configStore, customUiStore, playerStore, playerService, seekService, volumeService } = core
  const { KEY_PRESS, MOUSE_CLICK } = EventOrigin

  /** After a click the keys act on the player again. */
  const focusAfterClick = ({ origin }: { origin: EventOrigin }) => {
    if (origin === MOUSE_CLICK) activity.focusPlayer()
  }
  /** Ignores the keys that a control has received. */
  const onPlayer = (act: () => void) => (event: KeyboardEvent) => {
    // `root()` is asked at each event, because it can be null. A space typed on a focused button
    // has that button as its target and so does not toggle the pause as well.
    if (event.target === root()) act()
  }

  const changeChannel: Step = (forward, origin) => {
    // Nothing is loaded here: the change of channel is left to whoever listens to these events.
    bus.emit(forward ? UserEvents.CHANNEL_NEXT : UserEvents.CHANNEL_PREVIOUS, { origin })
    focusAfterClick({ origin })
    if (origin === EventOrigin.ZONE_TAP) ui.hideVZL()
  }
  const quickSeek: Step = (forward, origin) => {
    // `step` and the arrow keys come here whenever the service is not live, so a film still has to
    // be checked for.
    if (playerStore.isPlayingAds || !configStore.isOnDemand) return
    ui.isSeeking = playerStore.canSeek
    seekService.step({ origin, forward, value: configStore.quickSeek })
    focusAfterClick({ origin })
    activity.activate(false)
  }
  // A complete step: it begins and ends in one call, while an arrow key leaves the end to its
  // release.
  const step: Step = (forward, origin) => {
    if (configStore.isLive) return changeChannel(forward, origin)
    quickSeek(forward, origin)
    seekService.endSteps()
  }

  // The service type is read inside the callback; read outside, it would be fixed at registration.
  const stepByKey = (forward: boolean) =>
    onPlayer(() => (configStore.isLive ? changeChannel : quickSeek)(forward, KEY_PRESS))
  const endStepByKey = onPlayer(() => seekService.endSteps())
  bus.on(BusEvents.RIGHT_ARROW_DOWN, stepByKey(true))
  bus.on(BusEvents.LEFT_ARROW_DOWN, stepByKey(false))
  bus.on(BusEvents.RIGHT_ARROW_UP, endStepByKey)
  bus.on(BusEvents.LEFT_ARROW_UP, endStepByKey)

  /** While the bar is hidden, only the keyboard reaches its buttons. */
  const stepByButton = (forward: boolean) => (event: Event) =>
    step(forward, getEventOrigin(event, !ui.canShowControlBar))
  // The service type decides, not the button: a quick seek button changes the channel while the
  // service is live.
  bus.on(BusEvents.QUICKSEEK_FWD_BUTTON, stepByButton(true))
  bus.on(BusEvents.QUICKSEEK_BACK_BUTTON, stepByButton(false))
  bus.on(BusEvents.CHANNEL_NEXT_BUTTON, stepByButton(true))
  bus.on(BusEvents.CHANNEL_PREVIOUS_BUTTON, stepByButton(false))

  const stepVolume = (louder: boolean) => () => {
    // An open panel keeps the volume display away, but the volume still changes.
    if (!ui.isPanelDisplayed) activity.activateVolume()
    volumeService.step(louder)
  }
  bus.on(BusEvents.UP_ARROW_DOWN, stepVolume(true))
  bus.on(BusEvents.DOWN_ARROW_DOWN, stepVolume(false))

  const togglePause = onPlayer(() => {
    if (!configStore.isOnDemand) return
    const { isCasting } = configStore
    const isPaused = isCasting ? playerStore.playerState !== PlayerState.PLAY : playerService.isPaused()
    // A cast receiver follows the event below, which does not wait for the browser to let the film start.
    if (isPaused && !isCasting) playerService.play().catch(() => (ui.canPlay = false))
    else if (!isCasting) playerService.pause()
    // Sent without waiting for `play()`, so a refused start sets `canPlay` to false after
    // STREAM_PLAY has gone out.
    bus.emit(isPaused ? UserEvents.STREAM_PLAY : UserEvents.STREAM_PAUSE, { origin: KEY_PRESS })
  })
  bus.on(BusEvents.SPACE_BAR_UP, togglePause)
  bus.on(BusEvents.STREAM_PLAY_BUTTON, (by) => {
    // `by` is passed on unchanged, so listeners still learn where the command came from.
    focusAfterClick(by)
    bus.emit(UserEvents.STREAM_PLAY, by)
  })
  bus.on(BusEvents.STREAM_PAUSE_BUTTON, (by) => {
    focusAfterClick(by)
    bus.emit(UserEvents.STREAM_PAUSE, by)
  })

  bus.on(BusEvents.M_KEY_UP, () => {
    if (!ui.showVZL) activity.activate()
  })
  bus.on(BusEvents.R_KEY_UP, () => {
    // Without its button the panel would have no place in the bar.
    const hasButton = customUiStore.showInfoPanelButton && !configStore.isOnDemandLight
    if (hasButton && !ui.showVZL && !ui.isPanelDisplayed) {
      bus.emit(UserEvents.INFO_PANEL_SHOW, { origin: KEY_PRESS })
    }
  })
  bus.on(BusEvents.BACK_UP, () => {
    ui.hideVZL()
    ui.canShowControlBar = false
  })
  bus.on(BusEvents.F_KEY_UP, () => {
    // Returning first also keeps FULLSCREEN_ENTER from being sent.
    if (fullscreen.isOnPage) return
    bus.emit(UserEvents.FULLSCREEN_ENTER, { origin: KEY_PRESS })
    fullscreen.toggle()
  })
  bus.on(BusEvents.TOGGLE_FULLSCREEN, () => fullscreen.toggle())
  bus.on(BusEvents.TOGGLE_PIP, () => fullscreen.togglePip())

  bus.on(UserEvents.DRAGGING_TIMELINE, () => {
    // Stays set during the drag; SEEK_TIMELINE below clears it.
    ui.isSeeking = true
    activity.activate()
  })
  bus.on(UserEvents.SEEK_TIMELINE, () => {
    ui.isSeeking = false
    ui.canCloseControlBar = true
  })
  bus.on(UserEvents.VOLUME_MUTE, focusAfterClick)
  bus.on(UserEvents.AUDIO_3D_TOGGLED, focusAfterClick)
  bus.on(UserEvents.RECORD_CLICK, focusAfterClick)
  bus.on(UserEvents.NEXT_CLICK, () => activity.focusPlayer())

  bus.on(UserEvents.AUDIO_CHANGE, ({ track }) => {
    // Audio is the first argument of `changeTracks` and subtitles the second, hence the
    // `undefined` in the next handler.
    if (core.receiver) core.receiver.changeTracks(track)
    else playerService.selectTrack(track)
  })
  bus.on(UserEvents.SUBTITLES_CHANGE, ({ track }) => {
    if (core.receiver) core.receiver.changeTracks(undefined, track)
    else playerService.selectTrack(track)
  })
  bus.on(UserEvents.SUBTITLES_DISABLED, () => {
    if (core.receiver) core.receiver.changeTracks()
    else playerService.enableText(false)
  })

  return { step }
}
