/** One `pssh` box, or what stands for it, under the lower-case URI of its protection scheme. */
export interface ProtectionEntry {
  schemeIdUri: string
  /** Base64 */
  cencPSSH: string
}

/** A representation as the manifest describes it: texts as written there, absent where it says nothing. */
export interface RepresentationRecord {
  /** Decimal text, bits per second. */
  bandwidth?: string
  id?: string
  lang?: string
  /** Seconds, of the whole presentation. */
  durationInS?: number
  /** With its codecs, as browsers take it: `video/mp4;codecs="avc1.640015"`. Absent when the manifest names none. */
  contentType?: string
  /** What a player must know to play it, each as scheme and value: any other has to leave it alone. */
  essentialProperties?: string[]
}
export interface VideoRepresentation extends RepresentationRecord {
  height?: string
  width?: string
}
export interface AudioRepresentation extends RepresentationRecord {
  audioSamplingRate?: string
}
export type TextRepresentation = RepresentationRecord

export type Protected<Representation> = Representation & { protections: ProtectionEntry[] }

/** What the window learns of a manifest, to choose from. */
export interface ManifestObject {
  /** The download's id. */
  id: string
  audio: AudioRepresentation[]
  video: VideoRepresentation[]
  text: TextRepresentation[]
  /** The same records, each with the protection of its own adaptation set. */
  protections: {
    video: Protected<VideoRepresentation>[]
    audio: Protected<AudioRepresentation>[]
    text: Protected<TextRepresentation>[]
  }
}
