/** How long a rental can still be watched: one number and a letter, kept up to date while it is shown. */
import { shallowRef } from 'vue'
import { i18n } from '@/i18n'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** From here on hours are counted, so that "60m" is never said. */
const FIRST_HOUR = 59 * MINUTE

/** In milliseconds: the time left, and from which on days are counted. Rounded up: the last text is "1m". */
export function countdown(left: number, firstDay: number): string {
  if (left < FIRST_HOUR) return Math.ceil(left / MINUTE) + i18n.t('REMAINING_MINUTE_SMALL')
  if (left < firstDay) return Math.ceil(left / HOUR) + i18n.t('REMAINING_HOUR_SMALL')
  return Math.ceil(left / DAY) + i18n.t('REMAINING_DAY_SMALL')
}

/** Milliseconds until a countdown's text changes, and a second more. */
function untilCountdownChanges(left: number, firstDay: number): number {
  const [unit, first] =
    left < FIRST_HOUR ? [MINUTE, 0] : left < firstDay ? [HOUR, FIRST_HOUR] : [DAY, firstDay]
  return Math.min(left % unit || unit, left - first || unit) + SECOND
}

/** One timer for the thousands of countdowns that a library can hold: it waits for the next of them to change. */
const ticks = shallowRef(0)
let due = Infinity
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Milliseconds until `end`, 0 when that is past or unknown. A computed value or a template that calls this is updated
 * whenever a countdown has changed. The timer runs only while there are such callers.
 */
export function timeLeft(end: number, firstDay: number): number {
  void ticks.value
  const left = Math.max(end - Date.now(), 0)
  if (left) wakeWithin(untilCountdownChanges(left, firstDay))
  return left
}

function wakeWithin(delay: number): void {
  const wanted = Date.now() + delay
  if (wanted >= due) return
  due = wanted
  clearTimeout(timer)
  timer = setTimeout(() => {
    due = Infinity
    ticks.value++
  }, delay)
}
