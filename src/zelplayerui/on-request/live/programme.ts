/** What is known of a programme, as the cards and the progress bar show it. */
import type { ChannelData, ContentData } from '../../types'

/** The local time of day, as "9:05"; from milliseconds since the epoch. */
export function timeOfDay(time: number): string {
  const date = new Date(time)
  return `${date.getHours()}:${String(date.getMinutes()).padStart(2, '0')}`
}

/** How much of a programme has been broadcast, in percent; `now` is in milliseconds since the epoch. */
export function broadcastShare({ diffusionDate, duration = 0 }: ContentData, now: number): number {
  if (!diffusionDate) return 0
  const elapsed = now / 1000 - diffusionDate
  return elapsed > 0 ? Math.min(100, (100 * elapsed) / duration) : 0
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "S02E04"; nothing for what is no episode. */
const episodeCode = ({ season, episodeNumber }: ContentData) =>
  season && episodeNumber ? `S${twoDigits(season.number)}E${twoDigits(episodeNumber)}` : ''

/** An episode has the name of its series, followed by its code if `withEpisode`. */
export function titleOf(
  channel: ChannelData,
  programme: ContentData | undefined,
  withEpisode: boolean,
): string {
  if (!programme?.season) return programme ? programme.title || channel.name || '' : ''
  const code = withEpisode && episodeCode(programme)
  return programme.season.serieTitle + (code ? ` - ${code}` : '')
}

/** The second line: the episode or the genre. */
export function detailOf(programme: ContentData | undefined): string {
  if (!programme) return ''
  const code = episodeCode(programme)
  return code ? [code, programme.title].filter(Boolean).join(' - ') : ([programme.genre].flat()[0] ?? '')
}

/** The programme's wide picture, or else the channel's logo. */
export const coverOf = ({ logos }: ChannelData, programme: ContentData | undefined): string =>
  programme?.covers?.find(({ format }) => format === 'RATIO_16_9')?.url || logos?.default || ''

/** Whole minutes until the programme begins, 0 once it has begun; `now` is in milliseconds since the epoch. */
export const minutesUntil = (programme: ContentData | undefined, now: number): number =>
  Math.max(0, Math.round(((programme?.diffusionDate ?? 0) - now / 1000) / 60))
