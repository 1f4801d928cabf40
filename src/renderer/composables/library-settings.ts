import { RemoteService } from '@/renderer/business/remote/RemoteService'

const HOUR = 3_600_000

function readSettings() {
  const { DOWNLOAD, GUI, LINK } = RemoteService.config ?? {}
  return {
    /** Percent of a download from which the video can be played. */
    readyToPlayThreshold: DOWNLOAD?.READY_TO_PLAY_THRESHOLD || 5,
    /** Milliseconds of a rental's remaining time from which days are counted. */
    firstDay: (GUI?.REMAINING_TIME_DISPLAY_HOURS_THRESHOLD_IN_HOURS || 48) * HOUR,
    /** More titles than this have the bar that leads to their categories. */
    minContentsToDisplayAnchors: GUI?.MIN_CONTENTS_TO_DISPLAY_ANCHORS || 12,
    /** More titles than this can be narrowed by genre. */
    minContentsToDisplayFilters: GUI?.MIN_CONTENTS_TO_DISPLAY_FILTERS || 12,
    /** So many letters bring suggestions. */
    autocompleteMin: GUI?.SEARCH_AUTOCOMPLETE_MIN || 4,
    /** The operator's portal, before the path of a title. */
    vodLink: LINK?.VOD_LINK ?? '',
  }
}

let settings: ReturnType<typeof readSettings> | undefined

/**
 * What the configuration says to the library's screens. Read once: the page stands still while the main process
 * answers, and a library has thousands of cards.
 */
export function librarySettings() {
  return (settings ??= readSettings())
}
