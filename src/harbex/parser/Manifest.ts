import type { Document } from '@xmldom/xmldom'
import { appSettings } from '../appSettings'
import type { HttpClient } from '../platform'
import { SnowflakeId } from '../SnowflakeId'
import { toStoredPath } from '../stored-path'
import type { ContentType } from '../storage/records'
import { readDash } from './dash'
import { isOfKind, type AdaptationSetNode } from './nodes'
import type { ManifestObject } from './records'
import { readSmoothStreaming } from './smooth-streaming'
import { parseXml } from './xml'

/**
 * The manifest of one download, DASH or Smooth Streaming. The parsed document is not kept: with a long timeline it
 * takes many times the memory of its text.
 */
export class Manifest {
  /** All of them, in document order. */
  readonly adaptationSets: AdaptationSetNode[]

  /** Throws what is wrong with the text or the address. Without an id it takes a new one. */
  constructor(
    readonly text: string,
    private readonly url: string,
    readonly id: string = SnowflakeId.getUUID(),
  ) {
    const document = parseXml(text)
    this.adaptationSets = isSmoothStreaming(document)
      ? readSmoothStreaming(document, url)
      : readDash(document, url)
  }

  static async load(url: string, http: HttpClient, id?: string): Promise<Manifest> {
    const { status, statusText, body } = await http.request(
      url,
      appSettings.getSettings().defaultManifestRequestOptions,
    )
    if (status >= 400) {
      body.drop()
      throw new Error(`MANIFEST LOAD FAILURE ${statusText}`)
    }
    const bytes = Buffer.concat(await body.read(Infinity))
    return new Manifest(new TextDecoder(isUtf16(bytes) ? 'utf-16le' : 'utf-8').decode(bytes), url, id)
  }

  getManifestUrl(): string {
    return this.url
  }

  /** The file name under which the manifest is stored and served. */
  getManifestName(): string {
    return toStoredPath(new URL(this.url).pathname.split('/').at(-1) ?? '') || 'manifest'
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

  private setsOfKind(kind: ContentType): AdaptationSetNode[] {
    return this.adaptationSets.filter((set) => isOfKind(set, kind))
  }
}

export function isSmoothStreaming(document: Document): boolean {
  return document.getElementsByTagName('SmoothStreamingMedia').length > 0
}

/** Little-endian text begins with a byte order mark, or with a "<" of two bytes. */
function isUtf16(bytes: Buffer): boolean {
  return (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0x3c && bytes[1] === 0)
}
