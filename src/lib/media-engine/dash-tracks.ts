/** Reads the tracks of a stream out of dash.js. */
import type { MediaInfo, MediaPlayerClass } from 'dashjs'
import { declaredLanguageOf } from './languages'
import type { DeclaredTrack } from './tracks'

interface Manifest {
  Period: { AdaptationSet: object[] }[]
}

/** dash.js gives the whole content type where a codec is expected: `video/mp4;codecs="avc1.640015"`. */
const codecOf = (contentType: string | null) => /codecs="([^"]*)"/.exec(contentType ?? '')?.[1] ?? ''

export function toDeclaredTrack(player: MediaPlayerClass, info: MediaInfo): DeclaredTrack {
  const { Period } = player.getManifest() as Manifest
  const set = Period[info.streamInfo!.index]?.AdaptationSet[info.index!]
  return {
    language: (set && declaredLanguageOf(set)) ?? info.lang ?? '',
    labels: (info.labels as { text?: string }[]).map(({ text }) => text ?? ''),
    roles: info.roles ?? [],
    accessibility: info.accessibility ?? [],
    codec: codecOf(info.codec),
    mimeType: info.mimeType ?? '',
  }
}
