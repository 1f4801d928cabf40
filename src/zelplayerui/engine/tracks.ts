/*
 * Translates the engine's tracks into the player's own description of them, and a wanted kind back
 * into a preference the engine understands. Both ways rest on the same accessibility marks, so a
 * kind added to one table may need an entry in the other.
 */
import type { AudioTrack, MediaEngine, TextTrack, TrackPreference } from '@/lib/media-engine'
import { AudioKind, MediaType, TextKind } from '../enumerations'
import type { TrackInfo } from '../types'

const VISUALLY_IMPAIRED = 'visuallyImpaired'
const HARD_OF_HEARING = 'hardOfHearing'

/** The kind of a track by its marks, which are its roles and its accessibility. The last match wins. */
const audioKinds: [mark: string, kind: AudioKind][] = [
  ['main', AudioKind.Main],
  ['dub', AudioKind.Translation],
  ['alternate', AudioKind.Alternative],
  ['commentary', AudioKind.Commentary],
  [VISUALLY_IMPAIRED, AudioKind.MainDesc],
  [HARD_OF_HEARING, AudioKind.Clean],
]
/**
 * Order is the rule here: a track marked both `subtitle` and `caption` counts as captions because
 * that row comes later.
 */
const textKinds: [mark: string, kind: TextKind][] = [
  ['main', TextKind.Subtitles],
  ['alternate', TextKind.Subtitles],
  ['subtitle', TextKind.Subtitles],
  ['caption', TextKind.Captions],
  [HARD_OF_HEARING, TextKind.Captions],
]

/**
 * The search follows the order of the table, not that of the track's marks. Without a match the
 * declared kind stays.
 */
function kindOf({ kind, roles, accessibility }: AudioTrack | TextTrack, kinds: [string, string][]): string {
  const marks = [...roles, ...accessibility]
  return kinds.findLast(([mark]) => marks.includes(mark))?.[1] ?? kind
}

const audioInfo = (track: AudioTrack): TrackInfo => ({
  mediaType: MediaType.Audio,
  index: track.id,
  id: track.name || String(track.id),
  lang: track.language,
  kind: kindOf(track, audioKinds),
  selected: track.active,
})

/**
 * A text track is numbered by its place in the list, which `map` passes in; an audio track uses
 * the engine's id.
 */
const textInfo = (track: TextTrack, index: number): TrackInfo => ({
  mediaType: MediaType.Text,
  index,
  id: track.name,
  lang: track.language,
  kind: kindOf(track, textKinds),
  selected: track.active,
})

/**
 * Video and images have no list here and give an empty one.
 */
export function tracksOf(engine: MediaEngine, type: MediaType): TrackInfo[] {
  if (type === MediaType.Audio) return engine.audioTracks.map(audioInfo)
  if (type === MediaType.Text) return engine.textTracks.map(textInfo)
  return []
}

/** For whom a track of this kind is. */
const accessibilityOf: Partial<Record<string, string>> = {
  [AudioKind.MainDesc]: VISUALLY_IMPAIRED,
  [AudioKind.Clean]: HARD_OF_HEARING,
  [TextKind.Captions]: HARD_OF_HEARING,
}

/**
 * `clean` also asks for `hardOfHearing`; `main` has no mark, so its accessibility is undefined.
 */
export const preferenceFor = (kind?: AudioKind | TextKind): TrackPreference => ({
  kind,
  accessibility: kind && accessibilityOf[kind],
})
