/** Which tracks of a title are downloaded, and how large they are. */
import type { Configuration } from '@/configuration'
import { REQUESTED_QUALITY } from '@/constants'
import type { ManifestObject, RepresentationRecord } from '@/harbex/parser/records'
import { EngineError } from '@/lib/errors'

export interface ChosenIds {
  video: string[]
  audio: string[]
  text: string[]
}

/** Highest bit rate of the picture for each quality that the user can ask for, in bits per second. */
export function qualityCaps({
  MAXIMUM_QUALITY_BITRATE,
  MEDIUM_QUALITY_BITRATE,
  MINIMUM_QUALITY_BITRATE,
}: NonNullable<Configuration['DOWNLOAD']> = {}): Record<REQUESTED_QUALITY, number> {
  return {
    [REQUESTED_QUALITY.MAXIMUM]: MAXIMUM_QUALITY_BITRATE || 5_100_000,
    [REQUESTED_QUALITY.MEDIUM]: MEDIUM_QUALITY_BITRATE || 2_500_000,
    [REQUESTED_QUALITY.MINIMUM]: MINIMUM_QUALITY_BITRATE || 1_500_000,
  }
}

/** One video track under the `cap`, the best or the smallest; the first audio track of each language; all subtitles. */
export function selectRepresentations(
  { video, audio, text }: Pick<ManifestObject, 'video' | 'audio' | 'text'>,
  cap: number,
  direction: 'highest' | 'lowest' = 'highest',
): ChosenIds {
  if (video.length + audio.length === 0) {
    throw new EngineError(4011, 'The manifest names neither picture nor sound')
  }
  const sign = direction === 'lowest' ? 1 : -1
  const fitting = video
    .filter(({ bandwidth }) => Number(bandwidth) <= cap)
    .sort((a, b) => sign * (Number(a.bandwidth) - Number(b.bandwidth)))
  if (video.length > 0 && fitting.length === 0)
    throw new EngineError(4012, `No picture has at most ${cap} bits per second`)

  const languages = new Set<string>()
  const firstOfLanguage = ({ lang }: RepresentationRecord) =>
    !lang || (!languages.has(lang) && Boolean(languages.add(lang)))
  return {
    video: ids(fitting.slice(0, 1)),
    audio: ids(audio.filter(firstOfLanguage)),
    text: ids(text),
  }
}

/** In bytes; `NaN` when the manifest lacks a length or a bit rate. */
export function estimatedSize(manifest: ManifestObject, chosen: ChosenIds): number {
  const records = (['video', 'audio', 'text'] as const).flatMap((kind) => {
    const tracks = manifest[kind].filter(({ id }) => chosen[kind].includes(String(id)))
    // A film in several periods lists its tracks in each, always with the length of the whole film.
    return [...new Map(tracks.map((track) => [track.id, track])).values()]
  })
  return records.reduce(
    (sum, { durationInS, bandwidth }) => sum + (Number(durationInS) * Number(bandwidth)) / 8,
    0,
  )
}

function ids(records: RepresentationRecord[]): string[] {
  return records.map(({ id }) => String(id))
}
