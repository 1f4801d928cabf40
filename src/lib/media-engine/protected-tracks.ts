/*
 * Gathers the tracks that dash.js announces and, once it turns to the key systems of the manifest,
 * hands the protected audio and video ones to a callback. The remaining methods give fixed answers
 * or do nothing, so sessions and keys are left to whoever receives the tracks.
 */
import type { MediaInfo, ProtectionController } from 'dashjs'
import type { ProtectedTrack } from './stream-licence'

/** Takes the place of dash.js's own protection controller, and only tells which tracks of a film are protected. */
export function findProtectedTracks(onFound: (tracks: ProtectedTrack[]) => void): ProtectionController {
  let tracks: MediaInfo[] = []
  const controller: Partial<ProtectionController> = {
    clearMediaInfoArray: () => void (tracks = []),
    initializeForMedia: (track) => void tracks.push(track),
    handleKeySystemFromManifest: () => {
      // The list is kept afterwards: without `clearMediaInfoArray` in between, a second call
      // reports the earlier tracks again.
      const found = tracks.flatMap(toProtectedTrack)
      if (found.length) onFound(found)
    },
    areKeyIdsUsable: () => true,
    areKeyIdsExpired: () => false,
    getSupportedKeySystemMetadataFromContentProtection: () => [],
    setMediaElement: () => undefined,
    setProtectionData: () => undefined,
    updateKeyStatusesMap: () => undefined,
    stop: () => undefined,
    reset: () => undefined,
  }
  return controller as ProtectionController
}

/** Nothing for a track in the clear. */
function toProtectedTrack({ type, codec, contentProtection }: MediaInfo): ProtectedTrack[] {
  const declared = (contentProtection ?? []) as { schemeIdUri: string; pssh?: { __text: string } | null }[]
  if ((type !== 'audio' && type !== 'video') || declared.length === 0) return []
  // Schemes are lowercased to match later lookups. A track whose schemes all lack `pssh` is still
  // reported, with an empty map.
  const initData = declared.flatMap(({ schemeIdUri, pssh }) =>
    pssh ? [[schemeIdUri.toLowerCase(), pssh.__text.replace(/\s/g, '')] as const] : [],
  )
  return [{ type, contentType: codec ?? '', initData: new Map(initData) }]
}
