import type { ContentType } from '../storage/records'
import type {
  AudioRepresentation,
  ProtectionEntry,
  RepresentationRecord,
  TextRepresentation,
  VideoRepresentation,
} from './records'
import type { SegmentInformation } from './SegmentInformation'
import type { Attributes } from './xml'

/** A stretch of the film with tracks of its own. */
export interface Period {
  /** Its length; unknown when the manifest does not tell. */
  seconds: number | undefined
}

/** What either kind of manifest tells of a film. */
export interface Presentation {
  /** The film's length; unknown when the manifest does not tell. */
  seconds?: number
  periods: Period[]
  /** Of all periods, in document order. */
  adaptationSets: AdaptationSetNode[]
}

/** A representation of either kind of manifest. */
export interface RepresentationNode {
  period: Period
  contentType: ContentType
  /** Bits per second; not a number when the manifest gives none. */
  bandwidth: number
  /** What the window learns of it. */
  record: RepresentationRecord
  segmentInformation: SegmentInformation
}

export interface AdaptationSetNode {
  /** As the manifest writes them. A set without video, audio or text among them is neither offered nor downloaded. */
  types: string[]
  representationColl: RepresentationNode[]
  contentProtections: ProtectionEntry[]
}

export function isOfKind(set: AdaptationSetNode, kind: ContentType): boolean {
  return set.types.some((type) => type.includes(kind))
}

export function contentTypeOf(attributes: Attributes): ContentType {
  const type = attributes.get('contentType') || attributes.get('mimeType') || ''
  return type.includes('video') ? 'video' : type.includes('audio') ? 'audio' : 'text'
}

/** A video, audio or text record, in the order of fields that the window knows. */
export function representationRecord(
  attributes: Attributes,
  durationInS: number | undefined,
  essentialProperties: string[] = [],
): VideoRepresentation | AudioRepresentation | TextRepresentation {
  const type = contentTypeOf(attributes)
  const codecs = attributes.get('codecs')
  const fields = {
    video: ['bandwidth', 'id', 'height', 'lang', 'width'],
    audio: ['audioSamplingRate', 'bandwidth', 'id', 'lang'],
    text: ['bandwidth', 'id', 'lang'],
  }[type]
  const known = fields.filter((field) => attributes.has(field))
  return {
    ...Object.fromEntries(known.map((field) => [field, attributes.get(field)])),
    ...(durationInS !== undefined && { durationInS }),
    ...(codecs && { contentType: `${attributes.get('mimeType') || `${type}/mp4`};codecs="${codecs}"` }),
    ...(essentialProperties.length > 0 && { essentialProperties }),
  }
}
