/*
 * Derives what is visible from the inherited flags and from the surroundings, and stores no answer
 * of its own. Getters build on each other: an open panel and the large play icon decide about the
 * control bar, which in turn decides about the header and the gradient. Within a getter the
 * earlier check wins, so the order of the lines is part of the rule.
 */
import { PlayerState } from '../enumerations'
import { UiStore } from './UiStore'

/** What the rules have to know beside the flags of the interface. */
export interface Surroundings {
  /** The player has the smallest of the layouts. */
  readonly isSmall: boolean
  readonly isLive: boolean
  readonly isOnDemandLight: boolean
  readonly isCasting: boolean
  readonly isMessageBoxDisplayed: boolean
  readonly isPlayingAds: boolean
  readonly playerState: PlayerState
}

/** Decides from the flags what the player shows, and how it comes and goes. An empty transition is none. */
export class UiRules extends UiStore {
  /**
   * Held as the same object, not copied, so a change in it counts at the next read.
   */
  constructor(protected readonly around: Surroundings) {
    super()
  }

  get isPanelDisplayed(): boolean {
    return this.showInfoPanel || this.showLanguagesPanel || this.showSettingsPanel
  }

  /** A panel covers the whole of a small player. */
  get showFullscreenPanel(): boolean {
    return this.around.isSmall && this.isPanelDisplayed
  }

  /** The large play icon. */
  get showPlaceholderPlay(): boolean {
    const { isCasting, isLive, playerState } = this.around
    // A paused live stream shows the icon, but a paused film does not as long as `canPlay` holds.
    return !isCasting && (!this.canPlay || (isLive && playerState === PlayerState.PAUSED))
  }

  get showControlBar(): boolean {
    // Stands before the check for casting: a message hides the bar even while another screen
    // plays.
    if (this.around.isMessageBoxDisplayed || this.showFullscreenPanel) return false
    if (this.isPanelDisplayed || this.around.isCasting) return true
    return this.canShowControlBar && !this.showPlaceholderPlay && !this.showVZL
  }

  get showHeader(): boolean {
    if (this.around.isOnDemandLight || this.showOnlyVolume || this.showFullscreenPanel) return false
    // With `showVZL` the header can stay although the control bar is gone.
    if (this.around.isCasting || this.showVZL || this.isPanelDisplayed) return true
    return this.showControlBar && this.showFullControlBar
  }

  get showToolbar(): boolean {
    return this.isPanelDisplayed || this.around.isCasting || this.showFullControlBar
  }

  get showFullInfo(): boolean {
    if (this.isPanelDisplayed || this.showOnlyVolume || this.around.isPlayingAds) return false
    // Seeking takes the information away, while `showProgressBar` lets the seek bar stay.
    return this.showInfo && !this.isSeeking
  }

  get showInfoBannerTitle(): boolean {
    return this.showFullInfo && this.showInfoBanner
  }

  get showProgressBar(): boolean {
    return (this.showFullInfo || this.isSeeking) && !this.showOnlyVolume && !this.around.isPlayingAds
  }

  get showBuffering(): boolean {
    // After a refused start the state may still be BUFFERING; the play icon then takes precedence.
    return !this.showPlaceholderPlay && !this.isSeeking && this.around.playerState === PlayerState.BUFFERING
  }

  get showFooterGradiant(): boolean {
    return this.showControlBar || this.showVZL
  }

  get displayTapZone(): boolean {
    return !this.around.isOnDemandLight && !this.around.isPlayingAds
  }

  get canShowVideo(): boolean {
    return this.showVideo && !this.around.isCasting
  }

  get controlBarTransition(): string {
    // Comes first, so that the volume alone appears without animation even in a small player,
    // which otherwise fades.
    if (this.showOnlyVolume) return ''
    if (this.isPlain || this.showVZL || this.hidingVZL) return 'fade'
    return this.showPlaceholderPlay ? '' : 'fade-in-up'
  }

  get headerTransition(): string {
    return this.isPlain ? 'fade' : 'fade-in-down'
  }

  get gradientTransition(): string {
    // Unlike the bar, the gradient fades when only the volume shows.
    if (this.isPlain || this.showOnlyVolume) return 'fade'
    return this.showVZL ? '' : 'fade-in-up'
  }

  private get isPlain(): boolean {
    return this.around.isSmall || this.around.isOnDemandLight
  }
}
