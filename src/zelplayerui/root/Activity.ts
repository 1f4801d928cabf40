import type { CoreService } from '../CoreService'

/** Milliseconds without activity after which the controls go. */
const HIDE_AFTER = { list: 15_000, onlyVolume: 2000, controls: 3000 }

/** Brings the controls out while somebody uses the player, and keeps the keyboard focus where its user expects it. */
export class Activity {
  private timer: ReturnType<typeof setTimeout> | undefined
  /** The focus comes back because the controls go: that must not bring them out again. */
  private isHiding = false

  constructor(
    private readonly core: CoreService,
    private readonly root: () => HTMLElement | null,
  ) {}

  /** `full` brings out all controls, not only title and seek bar; those that are out stay. */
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

  /** For the volume alone, unless more is out already. */
  activateVolume(): void {
    const { ui } = this.core
    this.activate(true, ui.showOnlyVolume || !ui.showFullControlBar)
  }

  cancel(): void {
    clearTimeout(this.timer)
  }

  /** To the control that opened a panel, if one did, and else to the player, where all keys work. */
  focusPlayer(): void {
    const { ui } = this.core
    const control = ui.lastFocusedElement
    ui.lastFocusedElement = undefined
    if (control) this.activate()
    ;(control ?? this.root())?.focus({ preventScroll: true })
  }

  onFocus(): void {
    if (!this.isHiding) this.activate()
  }

  /** While the keyboard is in the controls, they stay. */
  onControlsFocused({ target }: FocusEvent): void {
    const { ui } = this.core
    // A list of channels or videos has taken their place, and goes by itself.
    if (ui.showVZL) return
    const isDisabled = (target as Element).matches(':disabled, [aria-disabled="true"]')
    ui.canCloseControlBar = isDisabled
    if (isDisabled) this.focusPlayer()
    // The controls are there for screen readers while they are out of sight: now everybody has to see them.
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
    // What the user does elsewhere on the page is not disturbed.
    const focused = document.activeElement
    if (focused !== document.body && !this.root()?.contains(focused)) return
    this.isHiding = true
    this.focusPlayer()
    this.isHiding = false
  }
}
