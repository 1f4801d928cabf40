import type { ManifestObject, RepresentationRecord } from '@/harbex/parser/records'
import { EngineError } from './errors'
import { PersistentLicensePlugin } from './PersistentLicensePlugin'

type Tracks = Pick<ManifestObject, 'video' | 'audio' | 'text'>

/**
 * Essential properties that dash.js knows. It leaves out each track that has another, such as one for quick search or
 * in colours that it can't show.
 */
const KNOWN_PROPERTIES = [
  /^urn:mpeg:mpegB:cicp:ColourPrimaries .*[1567]/,
  /^urn:mpeg:mpegB:cicp:MatrixCoefficients .*[0156]/,
  /^urn:mpeg:mpegB:cicp:TransferCharacteristics .*[16]/,
  /^urn:mpeg:dash:(urlparam:201[46]|ssr:2023)\b/,
]

/**
 * The tracks of a film that this machine can play: operators package it for many kinds of machines. One that names no
 * codec counts as playable. Throws when it would have no picture, or no sound, though the manifest names some.
 */
export async function findPlayableTracks({
  video,
  audio,
  text,
  protections,
}: ManifestObject): Promise<Tracks> {
  const decodable = typesOf([...video, ...audio]).filter((type) => MediaSource.isTypeSupported(type))
  const encrypted = typesOf(
    [...protections.video, ...protections.audio].filter((track) => track.protections.length > 0),
  )
  const locked = decodable.filter((type) => encrypted.includes(type))
  const unlocked = await PersistentLicensePlugin.findDecryptable(locked)
  const types = decodable.filter((type) => !locked.includes(type) || unlocked.includes(type))

  const isPlayable = ({ contentType, essentialProperties = [] }: RepresentationRecord) =>
    (!contentType || types.includes(contentType)) &&
    essentialProperties.every((property) => KNOWN_PROPERTIES.some((known) => known.test(property)))
  const playable = { video: video.filter(isPlayable), audio: audio.filter(isPlayable), text }
  for (const kind of ['video', 'audio'] as const) {
    if (playable[kind].length > 0 || { video, audio }[kind].length === 0) continue
    throw new EngineError(4032, `This machine can play no ${kind} track of the film`)
  }
  return playable
}

function typesOf(tracks: readonly RepresentationRecord[]): string[] {
  return [...new Set(tracks.flatMap(({ contentType }) => contentType ?? []))]
}
