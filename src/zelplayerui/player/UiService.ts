import { nextTick } from 'vue'
import type { Emitter } from '@/emitter'
import { EventOrigin } from '../enumerations'
import { type BusTable, UserEvents, ZelPlayerUiEvents } from '../events'
import { type Surroundings, UiRules } from './ui-rules'
import type { FeedbackIcon } from './UiStore'

/** The interface as the components see it: its flags, what follows from them, and what opens and closes its parts. */
export class UiService extends UiRules {
  /** The control that opened a panel, and gets the focus back. */
  lastFocusedElement: HTMLElement | undefined = undefined

  constructor(
    private readonly bus: Emitter<BusTable>,
    around: Surroundings,
  ) {
    super(around)
    const panels = [
      ['showInfoPanel', UserEvents.INFO_PANEL_SHOW, UserEvents.INFO_PANEL_HIDE],
      ['showLanguagesPanel', UserEvents.LANGUAGES_PANEL_SHOW, UserEvents.LANGUAGES_PANEL_HIDE],
      ['showSettingsPanel', UserEvents.SETTINGS_PANEL_SHOW, UserEvents.SETTINGS_PANEL_HIDE],
    ] as const
    for (const [flag, show, hide] of panels) {
      bus.on(show, (request) => {
        const opener = request instanceof Event ? request.currentTarget : undefined
        this.lastFocusedElement = opener instanceof HTMLElement ? opener : undefined
        this[flag] = true
      })
      bus.on(hide, () => {
        this[flag] = false
        this.canCloseControlBar = true
      })
    }
    bus.on(UserEvents.STREAM_PLAY, () => this.showFeedback('play'))
    bus.on(UserEvents.STREAM_PAUSE, () => this.showFeedback('pause'))
    bus.on(UserEvents.SEEK_QUICK, ({ forward }) =>
      this.showFeedback(forward ? 'quickseek-fwd' : 'quickseek-back'),
    )
  }

  /** After a key press the focus returns to the control that opened the panel; a click leaves it where it is. */
  closePanels(origin: EventOrigin = EventOrigin.KEY_PRESS): void {
    this.showInfoPanel = this.showLanguagesPanel = this.showSettingsPanel = false
    this.canCloseControlBar = true
    if (origin !== EventOrigin.KEY_PRESS) this.lastFocusedElement = undefined
  }

  /** The list of channels or videos. */
  openVZL(): void {
    this.showVZL = true
    void nextTick(() => (this.showVZLTitle = true))
    this.bus.emit(UserEvents.VZL_SHOW)
    this.bus.emit(ZelPlayerUiEvents.VZL_SHOW)
  }

  hideVZL(): void {
    if (!this.showVZL) return
    this.showVZLTitle = this.showVZLPreview = false
    this.hidingVZL = this.showFullControlBar = true
    void nextTick(() => (this.showVZL = false))
    this.bus.emit(ZelPlayerUiEvents.VZL_HIDE)
  }

  /** The icon goes and comes again, so that the same one shows twice. */
  private showFeedback(icon: FeedbackIcon): void {
    this.feedbackIcon = ''
    if (!this.around.isSmall) void nextTick(() => (this.feedbackIcon = icon))
  }
}
