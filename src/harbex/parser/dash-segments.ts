/** The fragments that a DASH manifest describes for one representation. */
import type { Element } from '@xmldom/xmldom'
import type { Fragment, SegmentInformation } from './SegmentInformation'
import { childrenNamed, integer, lineage } from './xml'

export interface Presented {
  id: string
  /** -1 when the manifest gives none. */
  bandwidth: number
  /** Of the period; unknown when the manifest does not tell. */
  seconds: number | undefined
}

type Segments = Pick<SegmentInformation, 'fragments' | 'mismatch'>

/** Seconds that count as nothing: lengths are rounded, and so are their quotients. */
const ROUNDING = 1e-5

/** Throws when a template lacks what it needs. */
export function dashSegments(representation: Element, presented: Presented): Segments {
  const fill = (text: string) =>
    text
      .replaceAll('$RepresentationID$', () => presented.id)
      .replaceAll('$Bandwidth$', () => String(presented.bandwidth))

  const list = new Description(representation, 'SegmentList')
  if (list.exists) return { fragments: listedFragments(list, fill) }

  const template = new Description(representation, 'SegmentTemplate')
  if (!template.exists) return { fragments: wholeFile(representation, fill) }
  const [timeline] = template.children('SegmentTimeline').slice(-1)
  return timeline
    ? timedFragments(template, timeline, fill, presented.seconds)
    : numberedFragments(template, fill, presented.seconds)
}

type Fill = (text: string) => string

/** What players fill or unescape. Any other "$" is part of the address, such as of a signature. */
const IDENTIFIER = /\$(?:RepresentationID|(?:Number|SubNumber|Time|Bandwidth)(?:%\d+d)?)?\$/

/**
 * Players know more identifiers, and read more of what a template says of its first fragment: `listed` is its number or
 * time here, `asked` the one that they ask for.
 */
function findMismatch(
  files: readonly Pick<Fragment, 'address'>[],
  listed: number,
  asked: number,
): string | undefined {
  const [unfilled] = files.flatMap(({ address }) => IDENTIFIER.exec(address) ?? [])
  if (unfilled) return `nothing fills ${unfilled} in its addresses`
  return listed === asked ? undefined : `it begins with ${asked}, not with ${listed}`
}

/** The elements of one name that describe a representation: what the nearest does not say the farther ones do. */
class Description {
  private readonly elements: Element[]

  constructor(representation: Element, name: string) {
    this.elements = lineage(representation).flatMap((element) => childrenNamed(element, name).slice(0, 1))
  }

  get exists(): boolean {
    return this.elements.length > 0
  }

  attribute(name: string): string | undefined {
    return this.elements.map((element) => element.getAttribute(name)).find((value) => value) ?? undefined
  }

  children(name: string): Element[] {
    return this.elements.map((element) => childrenNamed(element, name)).find(({ length }) => length > 0) ?? []
  }

  /** Nothing, or the initialisation segment, if the manifest tells where it is. */
  initialization(fill: Fill): Fragment[] {
    const [element] = this.children('Initialization')
    const address = this.attribute('initialization') || element?.getAttribute('sourceURL') || ''
    const range = element?.getAttribute('range')
    return address || range ? [{ address: fill(address), end: 0, isRest: isLater(range) }] : []
  }
}

/** Whether a range of bytes, such as "800-1199", leaves out the file's beginning. */
const isLater = (range: string | null | undefined) => (integer(range) ?? 0) > 0

function wholeFile(representation: Element, fill: Fill): () => Iterable<Fragment> {
  const description = new Description(representation, 'SegmentBase')
  // An initialisation that is a range is the beginning of this file, whatever its address.
  const isRest = description.children('Initialization').some((element) => element.hasAttribute('range'))
  const fragments = joinRanges([...description.initialization(fill), { address: '', end: Infinity, isRest }])
  const [base] = lineage(representation).flatMap((element) => childrenNamed(element, 'BaseURL').slice(0, 1))
  const isFile = base?.textContent?.includes('.')
  return () => (isFile ? fragments : [])
}

function listedFragments(list: Description, fill: Fill): () => Iterable<Fragment> {
  const media = list.children('SegmentURL').map((item) => ({
    address: item.getAttribute('media') ?? '',
    end: Infinity,
    isRest: isLater(item.getAttribute('mediaRange')),
  }))
  const fragments = joinRanges([...list.initialization(fill), ...media])
  return () => fragments
}

/** Ranges of one address count once: files are fetched whole. The first tells whether the file begins there. */
function joinRanges(ranges: readonly Fragment[]): Fragment[] {
  const fragments = new Map<string, Fragment>()
  for (const range of ranges) {
    const { isRest } = fragments.get(range.address) ?? range
    fragments.set(range.address, { ...range, isRest })
  }
  return [...fragments.values()]
}

/** Takes widths of at most two digits: with more, a manifest could ask for numbers that fill the memory. */
const NUMBER = /\$Number(?:%(\d{1,2})d)?\$/g

function numberedFragments(template: Description, fill: Fill, seconds = 0): Segments {
  const { media, timescale } = readTemplate(template, fill)
  const duration = integer(template.attribute('duration'))
  if (duration === undefined) throw new Error('SegmentTemplate without duration')
  if (media.search(NUMBER) < 0) throw new Error(`SegmentTemplate without a number: ${media}`)
  const length = duration / timescale
  const startNumber = integer(template.attribute('startNumber'))
  const first = startNumber ?? 0
  const last = integer(template.attribute('endNumber')) ?? Infinity
  const count = Math.min(Math.ceil((seconds - ROUNDING) / length), last - first + 1)
  const initialization = template.initialization(fill)

  function* fragments() {
    yield* initialization
    for (let i = 0; i < count; i++) {
      const number = String(first + i)
      const address = media.replace(NUMBER, (_, width?: string) => number.padStart(Number(width ?? 0), '0'))
      yield { address, end: (i + 1) * length }
    }
  }
  const files = [...initialization, { address: media.replace(NUMBER, '') }]
  return { fragments, mismatch: findMismatch(files, first, startNumber ?? 1) }
}

function timedFragments(
  template: Description,
  timeline: Element,
  fill: Fill,
  seconds: number | undefined,
): Segments {
  const { media, timescale } = readTemplate(template, fill)
  const items = readTimeline(timeline)
  const offset = integer(template.attribute('presentationTimeOffset')) ?? 0
  const end = offset + (seconds ?? Infinity) * timescale

  /** A negative count repeats up to the next item, or to the end. */
  const countOf = ({ d, r }: TimelineItem, time: number, next: number) => {
    if (r >= 0) return r + 1
    return next === Infinity ? 1 : Math.ceil((next - time - ROUNDING * timescale) / d)
  }

  const initialization = template.initialization(fill)

  function* fragments() {
    yield* initialization
    let time = offset
    for (const [position, item] of items.entries()) {
      // The first item begins at the offset, whatever its `t` says.
      if (position > 0) time = item.t ?? time
      const count = countOf(item, time, items[position + 1]?.t ?? end)
      for (let i = 0; i < count; i++) {
        if (time > end) return
        const address = media.replaceAll('$Time$', String(time))
        time += item.d
        yield { address, end: (time - offset) / timescale }
      }
    }
  }
  const files = [...initialization, { address: media.replaceAll('$Time$', '') }]
  const asked = media.includes('$Time$') ? (items[0]?.t ?? 0) : offset
  return { fragments, mismatch: findMismatch(files, offset, asked) }
}

function readTemplate(template: Description, fill: Fill) {
  const media = template.attribute('media')
  if (!media) throw new Error('SegmentTemplate without media')
  return { media: fill(media), timescale: integer(template.attribute('timescale')) ?? 1 }
}

interface TimelineItem {
  t: number | undefined
  d: number
  r: number
}

const timelines = new WeakMap<Element, TimelineItem[]>()

/** Read once for all representations that share it. */
function readTimeline(timeline: Element): TimelineItem[] {
  const known = timelines.get(timeline)
  if (known) return known
  const items = childrenNamed(timeline, 'S').map((item) => ({
    t: integer(item.getAttribute('t')),
    d: integer(item.getAttribute('d')) ?? 0,
    r: integer(item.getAttribute('r')) ?? 0,
  }))
  timelines.set(timeline, items)
  return items
}
