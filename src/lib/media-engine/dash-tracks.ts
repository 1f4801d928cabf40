/** Reads the tracks of a stream out of dash.js. */
import type { MediaInfo, MediaPlayerClass } from 'dashjs'
import { declaredLanguageOf } from './languages'
import type { ProtectedTrack } from './stream-licence'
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

/** Nothing for a track in the clear. */
export function toProtectedTrack({ type, codec, contentProtection }: MediaInfo): ProtectedTrack[] {
  const declared = (contentProtection ?? []) as { schemeIdUri: string; pssh?: { __text: string } | null }[]
  if ((type !== 'audio' && type !== 'video') || declared.length === 0) return []
  const initData = declared.flatMap(({ schemeIdUri, pssh }) =>
    pssh ? [[schemeIdUri.toLowerCase(), pssh.__text.replace(/\s/g, '')] as const] : [],
  )
  return [{ type, contentType: codec ?? '', initData: new Map(initData) }]
}
