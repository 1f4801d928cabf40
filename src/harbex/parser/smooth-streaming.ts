import type { Document, Element } from '@xmldom/xmldom'
import { WIDEVINE } from '../constants'
import { basesOf } from './addresses'
import { contentTypeOf, representationRecord, type AdaptationSetNode, type RepresentationNode } from './nodes'
import type { ProtectionEntry } from './records'
import { SegmentInformation } from './SegmentInformation'
import { createWidevinePssh } from './widevine-pssh'
import { elementsNamed, inheritedAttributes, integer, parseXml, type Attributes } from './xml'

/** Time units in a second; the manifest's own time scale is not read. */
const TIME_SCALE_100_NANOSECOND_UNIT = 10_000_000

/** Stream indexes as adaptation sets, in document order. */
export function readSmoothStreaming(manifest: Document, manifestUrl: string): AdaptationSetNode[] {
  const contentProtections = readProtections(manifest)
  return elementsNamed(manifest, 'StreamIndex').map((stream) => {
    const starts = startTimes(stream)
    return {
      types: [stream.getAttribute('Type') ?? ''],
      representationColl: elementsNamed(stream, 'QualityLevel').map((level) =>
        readQualityLevel(level, starts, manifestUrl),
      ),
      contentProtections,
    }
  })
}

function readQualityLevel(level: Element, starts: number[], manifestUrl: string): RepresentationNode {
  const written = inheritedAttributes(level)
  const attributes = toDashAttributes(written)
  const duration = integer(written.get('Duration'))
  const bandwidth = integer(written.get('Bitrate'))
  const pattern = written.get('Url')
  if (!pattern) throw new Error('QualityLevel without Url')
  const media = pattern.replace('{bitrate}', String(bandwidth ?? -1))
  return {
    contentType: contentTypeOf(attributes),
    bandwidth: bandwidth ?? NaN,
    record: representationRecord(
      attributes,
      duration === undefined ? undefined : duration / TIME_SCALE_100_NANOSECOND_UNIT,
    ),
    segmentInformation: new SegmentInformation(
      attributes.get('id') ?? '',
      basesOf(level, manifestUrl),
      function* () {
        for (const start of starts) yield media.replace('{start time}', String(start))
      },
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

/** A chunk that does not say when it starts follows the one before it. */
function startTimes(stream: Element): number[] {
  let next = 0
  return elementsNamed(stream, 'c').map((chunk) => {
    const start = integer(chunk.getAttribute('t')) || next
    next = start + (integer(chunk.getAttribute('d')) ?? 0)
    return start
  })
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
