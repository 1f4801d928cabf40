/** Where the seek bar stands, and where it leads. Times in seconds, places in percent of the film. */

/** The film's place; 0 while there is none. */
export function placeOf(time: number, duration: number): number {
  if (!Number.isFinite(time) || !Number.isFinite(duration) || duration <= 0) return 0
  return Math.min(100, (time / duration) * 100)
}

export function timeAt(place: number, duration: number): number {
  return Number.isFinite(duration) ? (place * duration) / 100 : 0
}

/** After a quick seek from this place, within the film. */
export function placeAfter(place: number, seconds: number, duration: number): number {
  const time = timeAt(place, duration) + seconds
  return placeOf(Math.min(duration, Math.max(0, time)), duration)
}
