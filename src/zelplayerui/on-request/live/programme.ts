/** What is known of a programme, as the cards and the progress bar show it. */
import type { ContentData } from '../../types'

/** The local time of day, as "9:05"; from milliseconds since the epoch. */
export function timeOfDay(time: number): string {
  const date = new Date(time)
  return `${date.getHours()}:${String(date.getMinutes()).padStart(2, '0')}`
}

/** How much of it has been broadcast, in percent; `now` is in milliseconds since the epoch. */
export function broadcastShare({ diffusionDate, duration = 0 }: ContentData, now: number): number {
  if (!diffusionDate) return 0
  const elapsed = now / 1000 - diffusionDate
  return elapsed > 0 ? Math.min(100, (100 * elapsed) / duration) : 0
}
