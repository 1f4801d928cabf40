import { RemoteService } from '@/renderer/business/remote/RemoteService'

const HOUR = 3_600_000

function readSettings() {
  const { DOWNLOAD, GUI } = RemoteService.config ?? {}
  return {
    readyToPlayThreshold: DOWNLOAD?.READY_TO_PLAY_THRESHOLD || 5,
    firstDay: (GUI?.REMAINING_TIME_DISPLAY_HOURS_THRESHOLD_IN_HOURS || 48) * HOUR,
  }
}

let settings: ReturnType<typeof readSettings> | undefined

/** Read once: the page stands still while the main process answers, and a library has thousands of cards. */
export function cardSettings() {
  return (settings ??= readSettings())
}
