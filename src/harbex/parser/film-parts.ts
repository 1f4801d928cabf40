/**
 * What of a manifest a stored film needs. Much else has a player call an address: events, steering, reports, clocks,
 * fonts, documents that belong to it. So this lists what stays, and whatever the formats may add to it goes.
 */
import type { Element } from '@xmldom/xmldom'

const elements = new Set(
  [
    'MPD Period Subset AssetIdentifier AdaptationSet ContentComponent Preselection Representation SubRepresentation',
    'BaseURL SegmentBase SegmentList SegmentTemplate SegmentTimeline S SegmentURL Initialization RepresentationIndex',
    'ContentProtection pssh pro EssentialProperty SupplementalProperty Label GroupLabel',
    'Role Accessibility AudioChannelConfiguration FramePacking Rating Viewpoint',
    // Smooth Streaming.
    'SmoothStreamingMedia StreamIndex QualityLevel CustomAttributes Attribute c f Protection ProtectionHeader',
  ].flatMap((names) => names.split(' ')),
)

/** Attributes with a prefix, unlike "xlink:href". Those without one hold no addresses but the ones that are localized. */
const prefixedAttributes = /^(xmlns|xml):|:default_KID$/

/** Removes all else from an element and from what it holds. */
export function keepFilmParts(element: Element): void {
  for (const { name } of [...element.attributes]) {
    if (name.includes(':') && !prefixedAttributes.test(name)) element.removeAttribute(name)
  }
  for (const child of [...element.children]) {
    if (elements.has(child.localName ?? '')) keepFilmParts(child)
    else element.removeChild(child)
  }
}
