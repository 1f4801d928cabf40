import type { Document, Element } from '@xmldom/xmldom'
import type { Period } from './nodes'
import { elementsNamed } from './xml'

/** The parts of a DASH film by their elements, in order, and its length in seconds, if the manifest tells it. */
export function readPeriods(manifest: Document): { periods: Map<Element, Period>; seconds?: number } {
  const total = secondsOf(manifest.documentElement, 'mediaPresentationDuration')
  const elements = elementsNamed(manifest, 'Period')
  let end: number | undefined = 0
  const periods = elements.map((element, i): [Element, Period] => {
    const start = secondsOf(element, 'start') ?? end
    const next = i + 1 < elements.length ? secondsOf(elements[i + 1], 'start') : total
    const seconds = secondsOf(element, 'duration') ?? difference(next, start)
    end = start === undefined || seconds === undefined ? undefined : start + seconds
    return [element, { seconds }]
  })
  return { periods: new Map(periods), seconds: total ?? end }
}

const difference = (end: number | undefined, start: number | undefined) =>
  end === undefined || start === undefined ? undefined : end - start

const SECONDS_PER_DAY = 86_400
const ISO_DURATION =
  /^P(?:([\d.]+)Y)?(?:([\d.]+)M)?(?:([\d.]+)D)?(?:T(?:([\d.]+)H)?(?:([\d.]+)M)?(?:([\d.]+)S)?)?$/

/** Seconds of an attribute with an ISO 8601 duration such as "PT1H52M30.5S", or nothing. */
function secondsOf(element: Element | null | undefined, attribute: string): number | undefined {
  const parts = ISO_DURATION.exec(element?.getAttribute(attribute)?.trim() ?? '')
  if (!parts) return undefined
  const units = [365 * SECONDS_PER_DAY, 30 * SECONDS_PER_DAY, SECONDS_PER_DAY, 3600, 60, 1]
  return units.reduce((sum, seconds, i) => sum + Number(parts[i + 1] ?? 0) * seconds, 0)
}
