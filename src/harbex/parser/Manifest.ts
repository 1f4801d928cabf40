import type { Document } from '@xmldom/xmldom'
import type { ChosenRepresentations, ContentType } from '../storage/records'
import { getChosenRepresentations } from './chosen-tracks'
import { readDash } from './dash'
import { isOfKind, type AdaptationSetNode, type Presentation, type RepresentationNode } from './nodes'
import type { ManifestObject } from './records'
import { readSmoothStreaming } from './smooth-streaming'
import { parseXml } from './xml'

/**
 * Enough for three hours in fragments of two seconds, in 55 qualities and languages. A broken or hostile manifest can
 * describe fragments without end.
 */
const MAX_FRAGMENTS = 300_000

/** A manifest taken apart, DASH or Smooth Streaming. */
export class Manifest {
  readonly presentation: Presentation

  /** Throws what is wrong with the text or the address. `id` is the download's. */
  constructor(
    readonly text: string,
    url: string,
    private readonly id: string,
  ) {
    const document = parseXml(text)
    this.presentation = isSmoothStreaming(document)
      ? readSmoothStreaming(document, url)
      : readDash(document, url)
    this.checkLength()
  }

  getVideoRepresentations(): AdaptationSetNode[] {
    return this.setsOfKind('video')
  }
  getAudioRepresentations(): AdaptationSetNode[] {
    return this.setsOfKind('audio')
  }
  getTextRepresentations(): AdaptationSetNode[] {
    return this.setsOfKind('text')
  }

  /** The chosen representations, by kind: of every period its own. */
  getChosen({ video, audio, text }: ChosenRepresentations): Record<ContentType, RepresentationNode[]> {
    return {
      video: getChosenRepresentations(video, this.getVideoRepresentations()),
      audio: getChosenRepresentations(audio, this.getAudioRepresentations()),
      text: getChosenRepresentations(text, this.getTextRepresentations()),
    }
  }

  /** What the window learns of the manifest. */
  getJsonInfo(): ManifestObject {
    const records = (kind: ContentType) =>
      this.setsOfKind(kind).flatMap((set) => set.representationColl.map(({ record }) => ({ ...record })))
    const withProtections = (kind: ContentType) =>
      this.setsOfKind(kind).flatMap((set) =>
        set.representationColl.map(({ record }) => ({ ...record, protections: [...set.contentProtections] })),
      )
    return {
      id: this.id,
      audio: records('audio'),
      video: records('video'),
      text: records('text'),
      protections: {
        video: withProtections('video'),
        audio: withProtections('audio'),
        text: withProtections('text'),
      },
    }
  }

  private checkLength(): void {
    let count = 0
    for (const { segmentInformation } of this.presentation.adaptationSets.flatMap(
      (set) => set.representationColl,
    )) {
      const fragments = segmentInformation.fragments()[Symbol.iterator]()
      while (!fragments.next().done) {
        if (++count > MAX_FRAGMENTS) throw new Error(`The manifest has more than ${MAX_FRAGMENTS} fragments`)
      }
    }
  }

  private setsOfKind(kind: ContentType): AdaptationSetNode[] {
    return this.presentation.adaptationSets.filter((set) => isOfKind(set, kind))
  }
}

export function isSmoothStreaming(document: Document): boolean {
  return document.getElementsByTagName('SmoothStreamingMedia').length > 0
}
