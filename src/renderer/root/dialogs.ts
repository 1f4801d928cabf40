import { reactive } from 'vue'
import type { PreferencesSection } from '@/ipcevents'

/** Where the window finds its own release notes. */
const RELEASE_NOTES = '/release-notes/release-notes.md'

/** The dialogs over the screens. Several can be open at once: opening one closes no other. */
export function createDialogs() {
  return reactive({
    displayAbout: false,
    displayCGU: false,
    cgvUrl: '',
    displayReleaseNotes: false,
    releaseNotesUrl: RELEASE_NOTES,
    displayPrefs: false,
    /** The first section when it is not given. */
    prefsCategory: undefined as PreferencesSection | undefined,
    displayConfidentialityModal: false,
    displayConfidentialityModalValidation: false,
    displayQualityChoiceModal: false,
    displayUpdateProgress: false,
    /** In percent. */
    updateProgressValue: 0,
    displayDarkLayerMask: false,
  })
}
export type RootDialogs = ReturnType<typeof createDialogs>
