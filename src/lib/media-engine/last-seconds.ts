import type { MediaPlayerClass } from 'dashjs'
import { requestOf, SUBTITLES } from './requests'

/**
 * A film that has to wait just before its end holds nothing more, thinks dash.js, and jumps to the end. This keeps it
 * from doing so while one of the last fragments is still awaited.
 */
export function keepLastSeconds(player: MediaPlayerClass, video: HTMLVideoElement): void {
  const { jumpGaps = true, smallGapLimit = 0 } = player.getSettings().streaming?.gaps ?? {}
  const awaited = new Set<string | null>()
  const allowJumps = () =>
    player.updateSettings({ streaming: { gaps: { jumpGaps: jumpGaps && awaited.size === 0 } } })

  player.addRequestInterceptor(async (request) => {
    const { mediaType, startTime, duration } = requestOf(request)
    if (mediaType !== SUBTITLES && startTime + duration > video.duration - smallGapLimit) {
      awaited.add(mediaType)
      allowJumps()
    }
    return request
  })
  player.addResponseInterceptor(async (response) => {
    const { status = 0, request } = response
    if (status >= 200 && status <= 299 && awaited.delete(requestOf(request).mediaType)) allowJumps()
    return response
  })
}
