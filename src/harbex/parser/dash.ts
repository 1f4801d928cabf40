/*
 * Turns a parsed DASH manifest into the presentation that track choice, checks and the stored
 * manifest work from. Periods are read first, since each adaptation set looks up its own by parent
 * element and hands that same object to its representations. Each representation then gets its
 * fragments, base addresses and record, while protection is gathered once per set.
 */
import type { Document, Element } from '@xmldom/xmldom'
import { WIDEVINE } from '../constants'
import { basesOf } from './addresses'
import { dashSegments } from './dash-segments'
import {
  contentTypeOf,
  representationRecord,
  type Period,
  type Presentation,
  type RepresentationNode,
} from './nodes'
import { readPeriods } from './periods'
import type { ProtectionEntry } from './records'
import { SegmentInformation } from './SegmentInformation'
import { createWidevinePsshFromString } from './widevine-pssh'
import { childrenNamed, elementsNamed, inheritedAttributes, integer, lineage } from './xml'

export function readDash(manifest: Document, manifestUrl: string): Presentation {
  const { periods, seconds } = readPeriods(manifest)
  // Sets and representations stay complete and in document order, because the stored manifest is
  // cut down by matching them to its elements by index.
  const adaptationSets = elementsNamed(manifest, 'AdaptationSet').map((set) => {
    const period = set.parentElement && periods.get(set.parentElement)
    if (!period) throw new Error('AdaptationSet outside a Period')
    const own = inheritedAttributes(set)
    const representations = elementsNamed(set, 'Representation')
    const first = representations[0] && inheritedAttributes(representations[0])
    return {
      // A set may state its type only on its representations.
      types: [
        first?.get('mimeType') || first?.get('contentType') || own.get('mimeType') || '',
        own.get('contentType') ?? '',
      ],
      representationColl: representations.map((element) =>
        readRepresentation(element, manifestUrl, period, seconds),
      ),
      contentProtections: readProtections(set),
    }
  })
  // Periods without any adaptation set are included, so that checkWhole can reject a film with a
  // gap.
  return { seconds, periods: [...periods.values()], adaptationSets }
}

function readRepresentation(
  element: Element,
  manifestUrl: string,
  period: Period,
  filmSeconds: number | undefined,
): RepresentationNode {
  const attributes = inheritedAttributes(element)
  const id = attributes.get('id') ?? ''
  const bandwidth = integer(attributes.get('bandwidth'))
  // Fragments are counted from the period's length, not the film's: 600 seconds in fragments of 4
  // give 150. A missing bandwidth is written into addresses as -1, but is NaN in the node.
  const segments = dashSegments(element, { id, bandwidth: bandwidth ?? -1, seconds: period.seconds })
  return {
    period,
    contentType: contentTypeOf(attributes),
    bandwidth: bandwidth ?? NaN,
    record: representationRecord(attributes, filmSeconds, essentialPropertiesOf(element)),
    segmentInformation: new SegmentInformation(
      id,
      basesOf(element, manifestUrl),
      segments.fragments,
      segments.mismatch,
    ),
  }
}

/** Of a representation and its set, each as "scheme value". */
function essentialPropertiesOf(representation: Element): string[] {
  // The first two of the lineage are the representation and its set; properties farther out are
  // left out.
  return lineage(representation)
    .slice(0, 2)
    .flatMap((element) => childrenNamed(element, 'EssentialProperty'))
    .map((property) =>
      `${property.getAttribute('schemeIdUri')} ${property.getAttribute('value') ?? ''}`.trim(),
    )
}

const COMMON_ENCRYPTION = 'urn:mpeg:dash:mp4protection:2011'

/** Every scheme that comes with a `pssh` box; Widevine's is built from the default key when the manifest has none. */
function readProtections(set: Element): ProtectionEntry[] {
  const protections = elementsNamed(set, 'ContentProtection').map((element) => ({
    element,
    schemeIdUri: (element.getAttribute('schemeIdUri') ?? '').toLowerCase(),
  }))
  // Looked up before the entries are built, as the element with the key id may come after
  // Widevine's.
  const defaultKeyId = protections
    .filter(({ schemeIdUri }) => schemeIdUri === COMMON_ENCRYPTION)
    .map(({ element }) => element.getAttribute('cenc:default_KID'))
    .find((keyId) => keyId)

  return protections.flatMap(({ element, schemeIdUri }) => {
    if (!schemeIdUri) return []
    const pssh = element.getElementsByTagNameNS('*', 'pssh')[0]
    // A box in the manifest takes precedence over a built one. Without either, the scheme yields
    // no entry.
    if (pssh) return [{ schemeIdUri, cencPSSH: pssh.textContent ?? '' }]
    if (!defaultKeyId || schemeIdUri !== WIDEVINE) return []
    return [{ schemeIdUri, cencPSSH: createWidevinePsshFromString(defaultKeyId) }]
  })
}
