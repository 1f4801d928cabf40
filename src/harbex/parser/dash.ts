import type { Document, Element } from '@xmldom/xmldom'
import { WIDEVINE } from '../constants'
import { basesOf } from './addresses'
import { dashFragments } from './dash-segments'
import { contentTypeOf, representationRecord, type AdaptationSetNode, type RepresentationNode } from './nodes'
import type { ProtectionEntry } from './records'
import { SegmentInformation } from './SegmentInformation'
import { createWidevinePsshFromString } from './widevine-pssh'
import { elementsNamed, inheritedAttributes, integer } from './xml'

/** The adaptation sets of all periods, in document order. */
export function readDash(manifest: Document, manifestUrl: string): AdaptationSetNode[] {
  return elementsNamed(manifest, 'AdaptationSet').map((set) => {
    const own = inheritedAttributes(set)
    const representations = elementsNamed(set, 'Representation')
    const first = representations[0] && inheritedAttributes(representations[0])
    return {
      // A set may state its type only on its representations.
      types: [
        first?.get('mimeType') || first?.get('contentType') || own.get('mimeType') || '',
        own.get('contentType') ?? '',
      ],
      representationColl: representations.map((element) => readRepresentation(element, manifestUrl)),
      contentProtections: readProtections(set),
    }
  })
}

function readRepresentation(element: Element, manifestUrl: string): RepresentationNode {
  const attributes = inheritedAttributes(element)
  const duration = getDurationAsS(attributes.get('mediaPresentationDuration') ?? '')
  const id = attributes.get('id') ?? ''
  const bandwidth = integer(attributes.get('bandwidth'))
  return {
    contentType: contentTypeOf(attributes),
    bandwidth: bandwidth ?? NaN,
    record: representationRecord(attributes, duration),
    segmentInformation: new SegmentInformation(
      id,
      basesOf(element, manifestUrl),
      dashFragments(element, { id, bandwidth: bandwidth ?? -1, duration }),
    ),
  }
}

const COMMON_ENCRYPTION = 'urn:mpeg:dash:mp4protection:2011'

/** Every scheme that comes with a `pssh` box; Widevine's is built from the default key when the manifest has none. */
function readProtections(set: Element): ProtectionEntry[] {
  const protections = elementsNamed(set, 'ContentProtection').map((element) => ({
    element,
    schemeIdUri: (element.getAttribute('schemeIdUri') ?? '').toLowerCase(),
  }))
  const defaultKeyId = protections
    .filter(({ schemeIdUri }) => schemeIdUri === COMMON_ENCRYPTION)
    .map(({ element }) => element.getAttribute('cenc:default_KID'))
    .find((keyId) => keyId)

  return protections.flatMap(({ element, schemeIdUri }) => {
    if (!schemeIdUri) return []
    const pssh = element.getElementsByTagNameNS('*', 'pssh')[0]
    if (pssh) return [{ schemeIdUri, cencPSSH: pssh.textContent ?? '' }]
    if (!defaultKeyId || schemeIdUri !== WIDEVINE) return []
    return [{ schemeIdUri, cencPSSH: createWidevinePsshFromString(defaultKeyId) }]
  })
}

const SECONDS_PER_DAY = 86_400
const ISO_DURATION =
  /^P(?:([\d.]+)Y)?(?:([\d.]+)M)?(?:([\d.]+)D)?(?:T(?:([\d.]+)H)?(?:([\d.]+)M)?(?:([\d.]+)S)?)?$/

/** Seconds of an ISO 8601 duration such as "PT1H52M30.5S", or nothing. */
function getDurationAsS(text: string): number | undefined {
  const parts = ISO_DURATION.exec(text.trim())
  if (!parts) return undefined
  const units = [365 * SECONDS_PER_DAY, 30 * SECONDS_PER_DAY, SECONDS_PER_DAY, 3600, 60, 1]
  return units.reduce((sum, seconds, i) => sum + Number(parts[i + 1] ?? 0) * seconds, 0)
}
