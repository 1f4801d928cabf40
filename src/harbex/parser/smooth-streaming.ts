import type { Document, Element } from '@xmldom/xmldom'
import { WIDEVINE } from '../constants'
import { basesOf } from './addresses'
import {
  contentTypeOf,
  representationRecord,
  type Period,
  type Presentation,
  type RepresentationNode,
} from './nodes'
import type { ProtectionEntry } from './records'
import { SegmentInformation, type Fragment } from './SegmentInformation'
import { createWidevinePssh } from './widevine-pssh'
import { elementsNamed, inheritedAttributes, integer, parseXml, type Attributes } from './xml'

/** Time units in a second. */
const TIME_SCALE_100_NANOSECOND_UNIT = 10_000_000

/** Stream indexes as adaptation sets of one period. */
export function readSmoothStreaming(manifest: Document, manifestUrl: string): Presentation {
  const contentProtections = readProtections(manifest)
  const root = manifest.documentElement
  const duration = integer(root?.getAttribute('Duration'))
  const period = { seconds: duration && duration / timeScale(root?.getAttribute('TimeScale')) }
  const adaptationSets = elementsNamed(manifest, 'StreamIndex').map((stream) => {
    const chunks = readChunks(stream)
    return {
      types: [stream.getAttribute('Type') ?? ''],
      representationColl: elementsNamed(stream, 'QualityLevel').map((level) =>
        readQualityLevel(level, chunks, manifestUrl, period),
      ),
      contentProtections,
    }
  })
  return { periods: [period], adaptationSets }
}

const timeScale = (written: string | null | undefined) => integer(written) || TIME_SCALE_100_NANOSECOND_UNIT

function readQualityLevel(
  level: Element,
  chunks: readonly Chunk[],
  manifestUrl: string,
  period: Period,
): RepresentationNode {
  const written = inheritedAttributes(level)
  const attributes = toDashAttributes(written)
  const duration = integer(written.get('Duration'))
  const bandwidth = integer(written.get('Bitrate'))
  const pattern = written.get('Url')
  if (!pattern) throw new Error('QualityLevel without Url')
  const media = pattern.replace('{bitrate}', String(bandwidth ?? -1))
  return {
    period,
    contentType: contentTypeOf(attributes),
    bandwidth: bandwidth ?? NaN,
    // The window counts on the usual unit, whatever scale the manifest has.
    record: representationRecord(
      attributes,
      duration === undefined ? undefined : duration / TIME_SCALE_100_NANOSECOND_UNIT,
    ),
    segmentInformation: new SegmentInformation(attributes.get('id') ?? '', basesOf(level, manifestUrl), () =>
      fragmentsOf(chunks, media, timeScale(written.get('TimeScale'))),
    ),
  }
}

function toDashAttributes(written: Attributes): Attributes {
  const type = written.get('Type') ?? ''
  const entries: Record<string, string | undefined> = {
    contentType: type,
    bandwidth: written.get('Bitrate'),
    width: written.get('MaxWidth'),
    height: written.get('MaxHeight'),
    lang: written.get('Language') || 'und',
    id: `${written.get('Name') || type}_${written.get('Index') ?? ''}`,
    audioSamplingRate: written.get('SamplingRate'),
  }
  return new Map(Object.entries(entries).filter((entry): entry is [string, string] => entry[1] !== undefined))
}

interface Chunk {
  t: number
  d: number
  /** How often it comes, the first time included. */
  r: number
}

function readChunks(stream: Element): Chunk[] {
  return elementsNamed(stream, 'c').map((chunk) => ({
    t: integer(chunk.getAttribute('t')) ?? 0,
    d: integer(chunk.getAttribute('d')) ?? 0,
    r: integer(chunk.getAttribute('r')) ?? 1,
  }))
}

/** A chunk that does not say when it starts follows the one before it. */
function* fragmentsOf(chunks: readonly Chunk[], media: string, scale: number): Iterable<Fragment> {
  const start = chunks[0]?.t ?? 0
  let time = start
  for (const { t, d, r } of chunks) {
    time = t || time
    for (let i = 0; i < Math.max(r, 1); i++) {
      const address = media.replace('{start time}', String(time))
      time += d
      yield { address, end: (time - start) / scale }
    }
  }
}

const PLAYREADY = 'urn:uuid:9a04f079-9840-4286-ab92-e65be0885f95'

/** The PlayReady header as the manifest gives it, and a Widevine box for the same key. */
function readProtections(manifest: Document): ProtectionEntry[] {
  const protection = elementsNamed(manifest, 'Protection')[0]
  if (!protection) return []
  const header = elementsNamed(protection, 'ProtectionHeader')[0]?.textContent?.replace(/[\r\n]/g, '')
  if (!header) throw new Error('Protection without ProtectionHeader')
  return [
    { schemeIdUri: PLAYREADY, cencPSSH: header },
    { schemeIdUri: WIDEVINE, cencPSSH: createWidevinePssh(getKIDFromProtectionHeader(header)) },
  ]
}

const RIGHTS_MANAGEMENT_HEADER = 1

/** The key id in a PlayReady header object (base64), with its bytes in the order of a written UUID. */
function getKIDFromProtectionHeader(header: string): Uint8Array {
  const bytes = Buffer.from(header, 'base64')
  // Total length (4 bytes) and number of records (2), then records: type (2), length (2), value.
  for (let at = 6; at + 4 <= bytes.length; at += 4 + bytes.readUInt16LE(at + 2)) {
    if (bytes.readUInt16LE(at) !== RIGHTS_MANAGEMENT_HEADER) continue
    const text = bytes.toString('utf16le', at + 4, at + 4 + bytes.readUInt16LE(at + 2))
    const keyId = elementsNamed(parseXml(text), 'KID')[0]?.textContent
    if (keyId) return convertUuidEndianness(Buffer.from(keyId, 'base64'))
  }
  throw new Error('ProtectionHeader without a key id')
}

/** From the memory layout of a GUID, whose first three groups are stored backwards. */
function convertUuidEndianness(guid: Buffer): Uint8Array {
  guid.subarray(0, 4).reverse()
  guid.subarray(4, 6).reverse()
  guid.subarray(6, 8).reverse()
  return guid
}
