import type { CoreService } from '../CoreService'

/** Milliseconds without activity after which the controls go. */
const HIDE_AFTER = { list: 15_000, onlyVolume: 2000, controls: 3000 }

/** Brings the controls out while somebody uses the player, and keeps the keyboard focus where its user expects it. */
export class Activity {
  private timer: ReturnType<typeof setTimeout> | undefined
  /** The player gets the focus without its controls: `onFocus` must not show them. */
  private staysBare = false

  constructor(
    private readonly core: CoreService,
    private readonly root: () => HTMLElement | null,
  ) {}

  /** Shows title and seek bar, and with `full` all controls. Controls that show already stay. */
  activate(full = true, onlyVolume = false): void {
    const { ui, configStore } = this.core
    if (ui.hidingVZL || configStore.isCasting) return
    ui.canShowControlBar = ui.showVZLPreview = ui.showPointer = true
    ui.showOnlyVolume = onlyVolume
    ui.showFullControlBar ||= full
    this.cancel()
    const delay = ui.showVZL ? HIDE_AFTER.list : onlyVolume ? HIDE_AFTER.onlyVolume : HIDE_AFTER.controls
    this.timer = setTimeout(() => this.hide(), delay)
  }

  /** Shows the volume alone, unless more controls show already. */
  activateVolume(): void {
    const { ui } = this.core
    this.activate(true, ui.showOnlyVolume || !ui.showFullControlBar)
  }

  cancel(): void {
    clearTimeout(this.timer)
  }

  /**
   * Focuses the control that opened a panel, if there is one, or else the player, where all keys work. With `bare` the
   * player's controls stay hidden.
   */
  focusPlayer(bare = false): void {
    const { ui } = this.core
    this.staysBare = bare
    const control = ui.lastFocusedElement
    ui.lastFocusedElement = undefined
    if (control) this.activate()
    ;(control ?? this.root())?.focus({ preventScroll: true })
    this.staysBare = false
  }

  /** Takes back a focus that was lost, but never one that is elsewhere on the page. */
  regainFocus(): void {
    if (document.activeElement === document.body) this.focusPlayer()
  }

  onFocus(): void {
    if (!this.staysBare) this.activate()
  }

  /** While the keyboard is in the controls, they stay. */
  onControlsFocused({ target }: FocusEvent): void {
    const { ui } = this.core
    // An open list of channels or videos has taken the place of the controls, and closes by itself.
    if (ui.showVZL) return
    const isDisabled = (target as Element).matches(':disabled, [aria-disabled="true"]')
    ui.canCloseControlBar = isDisabled
    if (isDisabled) this.focusPlayer()
    // Screen readers and Tab also reach hidden controls: one that gets the focus has to show.
    else if (ui.showOnlyVolume || !ui.showFullControlBar || !ui.showControlBar) this.activate()
  }

  onControlsLeft(): void {
    const { ui } = this.core
    if (!ui.showFullscreenPanel) ui.canCloseControlBar = true
  }

  private hide(): void {
    const { ui } = this.core
    if (!ui.canCloseControlBar || ui.isListHeld) return
    if (!ui.isListRunning) ui.hideVZL()
    ui.showFullControlBar = ui.canShowControlBar = ui.showPointer = false
    // The player must not take the focus from other parts of the page.
    const focused = document.activeElement
    if (focused !== document.body && !this.root()?.contains(focused)) return
    this.focusPlayer(true)
  }
}
