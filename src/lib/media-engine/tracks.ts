/** Tracks of a manifest as players know them, and the choice among them. */
import { isSameLanguage } from './languages'
import type { AudioTrack, TextTrack, TrackPreference } from './types'

/** What the manifest says of a track, as dash.js has read it. */
export interface DeclaredTrack {
  language: string
  labels: string[]
  roles: Descriptor[]
  accessibility: Descriptor[]
  codec: string
  mimeType: string
}

interface Descriptor {
  schemeIdUri?: string | null
  value?: string | number | null
}

const PURPOSES = 'urn:tva:metadata:cs:AudioPurposeCS:2007'

/** By value of a descriptor; the numbers are those of `PURPOSES`. */
const accessibilityNames: Readonly<Record<string, string>> = {
  [`${PURPOSES} 1`]: 'visuallyImpaired',
  [`${PURPOSES} 2`]: 'hardOfHearing',
  description: 'visuallyImpaired',
  caption: 'hardOfHearing',
  'enhanced-audio-intelligibility': 'hardOfHearing',
}

function accessibilityName({ schemeIdUri, value }: Descriptor): string {
  return accessibilityNames[`${schemeIdUri} ${value}`] ?? accessibilityNames[String(value)] ?? String(value)
}

function describe(declared: DeclaredTrack, active: boolean) {
  const { language, codec, mimeType } = declared
  const roles = declared.roles.map(({ value }) => String(value))
  return {
    language,
    roles,
    accessibility: declared.accessibility.map(accessibilityName),
    active,
    codec,
    mimeType,
  }
}

export function toAudioTracks(tracks: DeclaredTrack[], selected: number): AudioTrack[] {
  return tracks.map((track, id) => {
    const described = describe(track, id === selected)
    return { id, name: track.labels[0] ?? '', kind: described.roles[0] ?? 'main', ...described }
  })
}

/** Names stay the same for the same manifest: players remember a chosen track by its name. */
export function toTextTracks(tracks: DeclaredTrack[], selected: number): TextTrack[] {
  const names = new Set<string>()
  return tracks.map((track, position) => {
    const described = describe(track, position === selected)
    const kind = described.roles.includes('caption') ? 'captions' : 'subtitles'
    const plain = track.labels[0] || [track.language || 'und', ...described.roles].join('-')
    let name = plain
    for (let count = 2; names.has(name); count++) name = `${plain}-${count}`
    names.add(name)
    return { name, kind, ...described }
  })
}

/** Position of the track that a viewer wants most; -1 when none is in the language. */
export function findPreferred(
  tracks: readonly (AudioTrack | TextTrack)[],
  language: string,
  { kind, role, accessibility }: TrackPreference = {},
): number {
  let best = tracks.filter((track) => isSameLanguage(track.language, language))
  const narrow = (fits: (track: AudioTrack | TextTrack) => boolean) => {
    const fitting = best.filter(fits)
    if (fitting.length) best = fitting
  }
  narrow((track) =>
    accessibility ? track.accessibility.includes(accessibility) : !track.accessibility.length,
  )
  if (role) narrow(({ roles }) => roles.includes(role))
  if (kind) narrow((track) => track.kind === kind)
  return best[0] ? tracks.indexOf(best[0]) : -1
}
