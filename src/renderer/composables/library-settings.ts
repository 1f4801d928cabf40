import { RemoteService } from '@/renderer/business/remote/RemoteService'

const HOUR = 3_600_000

function readSettings() {
  const { DOWNLOAD, GUI, LINK } = RemoteService.config ?? {}
  return {
    /** Percent of a download from which the video can be played. */
    readyToPlayThreshold: DOWNLOAD?.READY_TO_PLAY_THRESHOLD || 5,
    /** Milliseconds of a rental's remaining time from which days are counted. */
    firstDay: (GUI?.REMAINING_TIME_DISPLAY_HOURS_THRESHOLD_IN_HOURS || 48) * HOUR,
    /** With more titles than this, a screen shows the bar that leads to their categories. */
    minContentsToDisplayAnchors: GUI?.MIN_CONTENTS_TO_DISPLAY_ANCHORS || 12,
    /** With more titles than this, a screen offers the filter by genre. */
    minContentsToDisplayFilters: GUI?.MIN_CONTENTS_TO_DISPLAY_FILTERS || 12,
    /** Letters after which the search makes suggestions. */
    autocompleteMin: GUI?.SEARCH_AUTOCOMPLETE_MIN || 4,
    /** The address of the operator's portal; a title's path is appended. */
    vodLink: LINK?.VOD_LINK ?? '',
  }
}

let settings: ReturnType<typeof readSettings> | undefined

/**
 * The configuration of the library's screens. Read once: each read blocks the page, and a library has thousands of
 * cards.
 */
export function librarySettings() {
  return (settings ??= readSettings())
}
