/** The fragments that a DASH manifest describes for one representation. */
import type { Element } from '@xmldom/xmldom'
import { childrenNamed, elementsNamed, integer, lineage } from './xml'

export interface Presented {
  id: string
  /** -1 when the manifest gives none. */
  bandwidth: number
  /** Seconds; unknown when the manifest does not tell. */
  duration: number | undefined
}

/**
 * Gives the addresses as the manifest writes them; the empty address stands for the `BaseURL` itself. Of several
 * elements of one name the nearest to the representation counts. Throws when a template lacks what it needs.
 */
export function dashFragments(representation: Element, presented: Presented): () => Iterable<string> {
  const nearest = (name: string) =>
    lineage(representation)
      .map((element) => childrenNamed(element, name)[0])
      .find((element) => element)
  const fill = (text: string) =>
    text
      .replaceAll('$RepresentationID$', () => presented.id)
      .replaceAll('$Bandwidth$', () => String(presented.bandwidth))

  const list = nearest('SegmentList')
  if (list) return listedFragments(list, fill)

  const template = nearest('SegmentTemplate')
  if (template) {
    const timeline = childrenNamed(template, 'SegmentTimeline').at(-1)
    return timeline
      ? timedFragments(template, timeline, fill, presented.duration)
      : numberedFragments(template, fill, presented.duration)
  }

  const isFile = nearest('BaseURL')?.textContent?.includes('.')
  return () => (isFile ? [''] : [])
}

type Fill = (text: string) => string

/** Ranges of one file count once: files are fetched whole. */
function listedFragments(list: Element, fill: Fill): () => Iterable<string> {
  const initialization = elementsNamed(list, 'Initialization')[0]?.getAttribute('sourceURL')
  const media = elementsNamed(list, 'SegmentURL').map((item) => item.getAttribute('media') ?? '')
  const addresses = new Set(initialization ? [fill(initialization), ...media] : media)
  return () => addresses
}

/** Takes widths of at most two digits: with more, a manifest could ask for numbers that fill the memory. */
const NUMBER = /\$Number(?:%(\d{1,2})d)?\$/g

function numberedFragments(
  template: Element,
  fill: Fill,
  presentation: number | undefined,
): () => Iterable<string> {
  const { media, initialization, timescale } = readTemplate(template, fill)
  const duration = integer(template.getAttribute('duration'))
  if (duration === undefined) throw new Error('SegmentTemplate without duration')
  if (media.search(NUMBER) < 0) throw new Error(`SegmentTemplate without a number: ${media}`)
  const first = integer(template.getAttribute('startNumber')) ?? 0
  const count = presentation === undefined ? 0 : Math.ceil(presentation / (duration / timescale))

  return function* () {
    if (initialization) yield initialization
    for (let number = first; number < first + count; number++) {
      yield media.replace(NUMBER, (_, width?: string) => String(number).padStart(Number(width ?? 0), '0'))
    }
  }
}

function timedFragments(
  template: Element,
  timeline: Element,
  fill: Fill,
  presentation = Infinity,
): () => Iterable<string> {
  const { media, initialization, timescale } = readTemplate(template, fill)
  const items = readTimeline(timeline)
  const offset = integer(template.getAttribute('presentationTimeOffset')) ?? 0

  return function* () {
    if (initialization) yield initialization
    let time = offset
    for (const [position, { t, d, r }] of items.entries()) {
      // The first item begins at the offset, whatever its `t` says.
      if (position > 0) time = t ?? time
      for (let repeat = 0; repeat <= Math.max(r, 0); repeat++) {
        if (time / timescale > presentation) return
        yield media.replaceAll('$Time$', String(time))
        time += d
      }
    }
  }
}

function readTemplate(template: Element, fill: Fill) {
  const media = template.getAttribute('media')
  if (!media) throw new Error('SegmentTemplate without media')
  return {
    media: fill(media),
    initialization: fill(template.getAttribute('initialization') ?? ''),
    timescale: integer(template.getAttribute('timescale')) ?? 1,
  }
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
  const items = elementsNamed(timeline, 'S').map((item) => ({
    t: integer(item.getAttribute('t')),
    d: integer(item.getAttribute('d')) ?? 0,
    r: integer(item.getAttribute('r')) ?? 0,
  }))
  timelines.set(timeline, items)
  return items
}
