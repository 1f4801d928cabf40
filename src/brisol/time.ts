/** Durations in seconds and dates, as texts. */

function parts(seconds: number): [hours: number, minutes: number, seconds: number] {
  return [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60), Math.floor(seconds % 60)]
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "1:02:05", "5:00"; what is no number has no duration. */
export function convertToTimeCode(duration: number): string {
  if (!Number.isFinite(duration)) return '0:00:00'
  const [hours, minutes, seconds] = parts(Math.max(0, duration))
  return hours ? `${hours}:${twoDigits(minutes)}:${twoDigits(seconds)}` : `${minutes}:${twoDigits(seconds)}`
}

/** "P1H2M5S": the operator's services expect it without the standard's "T". */
export function timeToIso(duration: number): string {
  const [hours, minutes, seconds] = parts(duration)
  return `P${hours}H${minutes}M${seconds}S`
}

/** "1 heure 2 minutes 5 secondes"; nothing for 0. */
export function timeToText(duration: number): string {
  const units = ['heure', 'minute', 'seconde']
  return parts(duration)
    .map((count, place) => (count ? `${count} ${units[place]}${count > 1 ? 's' : ''}` : ''))
    .filter(Boolean)
    .join(' ')
}

/** The year of a film's date, which some platforms give to the day: "2019-04-30". A year stays as it is. */
export function yearOf(date: string): string {
  return date.replace(/^(\d{4})-\d\d-\d\d.*$/, '$1')
}
