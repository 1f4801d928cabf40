/** Converts between times of the film, in seconds, and places on the seek bar, in percent of the duration. */

/** 0 while time or duration are not known. */
export function placeOf(time: number, duration: number): number {
  if (!Number.isFinite(time) || !Number.isFinite(duration) || duration <= 0) return 0
  return Math.min(100, (time / duration) * 100)
}

export function timeAt(place: number, duration: number): number {
  return Number.isFinite(duration) ? (place * duration) / 100 : 0
}

/** The place that a quick seek by `seconds` leads to, within the film. */
export function placeAfter(place: number, seconds: number, duration: number): number {
  const time = timeAt(place, duration) + seconds
  return placeOf(Math.min(duration, Math.max(0, time)), duration)
}
