import { RemoteService } from '@/renderer/business/remote/RemoteService'

function readSettings() {
  const { GUI } = RemoteService.config ?? {}
  return {
    /** More titles than this have the bar that leads to their categories. */
    minContentsToDisplayAnchors: GUI?.MIN_CONTENTS_TO_DISPLAY_ANCHORS || 12,
    /** More titles than this can be narrowed by genre. */
    minContentsToDisplayFilters: GUI?.MIN_CONTENTS_TO_DISPLAY_FILTERS || 12,
    /** So many letters bring suggestions. */
    autocompleteMin: GUI?.SEARCH_AUTOCOMPLETE_MIN || 4,
  }
}

let settings: ReturnType<typeof readSettings> | undefined

/** Read once: the page stands still while the main process answers. */
export function listSettings() {
  return (settings ??= readSettings())
}
