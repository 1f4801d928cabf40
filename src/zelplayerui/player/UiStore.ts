import { Observable } from './Observable'

/** What the interface is asked to show. Whether it does is for the rules to say, in `ui-rules.ts`. */
export class UiStore extends Observable {
  /** The player has an engine. */
  isInitialized = false

  canShowControlBar = true
  /** Nobody is using the bar: it may hide by itself. */
  canCloseControlBar = true
  /** With all its controls, not only the title and the seek bar. */
  showFullControlBar = false
  showOnlyVolume = false
  showPointer = true

  showInfoPanel = false
  showLanguagesPanel = false
  /** The panel for the picture's quality. */
  showSettingsPanel = false

  /** Off while the pointer is over a control whose pop-over needs the place of title and seek bar. */
  showInfo = true
  showInfoBanner = true
  showAdsUrl = true

  /** The film has not begun. */
  showLaunchingImg = false
  showVideo = true
  /** False when the browser refused to start the film without a click. */
  canPlay = true
  /** The user is on his way to another place of the film. */
  isSeeking = false
  /** The last thing that the user did: "play", "pause", "quickseek-fwd" or "quickseek-back". */
  feedbackIcon: FeedbackIcon | '' = ''

  showNextButton = false
  nextButtonText = ''

  /** The list of channels or videos. */
  showVZL = false
  showVZLTitle = false
  hidingVZL = false
  showVZLPreview = true
  /** The user moves the list by keyboard or types a number, so it does not close by itself. */
  isListHeld = false
  /** The list runs by itself, because the pointer is at its edge. */
  isListRunning = false

  resetFlags(): void {
    Object.assign(this, new UiStore())
  }
}

export type FeedbackIcon = 'play' | 'pause' | 'quickseek-fwd' | 'quickseek-back'
