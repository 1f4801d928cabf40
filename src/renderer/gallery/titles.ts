/** Titles in every state that a card, row or list can show. */
import {
  CommercializationUsage,
  CsaLevel,
  OfflineStatus,
  QUALITY,
  REQUESTED_QUALITY,
  VideoType,
} from '@/constants'
import { Video } from '@/renderer/model/contents/Video'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

/** A poster, or with `width` above 600 a banner. */
export function drawPicture(title: string, hue: number, width = 600): string {
  // A poster of 600 is 800 high, in portrait. Any other width gets 450, so a banner of 800 is in
  // landscape.
  const height = 450 + (width === 600 ? 350 : 0)
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">` +
    `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="hsl(${hue} 45% 22%)"/>` +
    `<stop offset="1" stop-color="hsl(${hue + 40} 60% 58%)"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#sky)"/>` +
    `<circle cx="${width * 0.62}" cy="${height * 0.36}" r="110" fill="hsl(${hue + 50} 80% 84%)"/>` +
    `<path d="M0 ${height}V${height * 0.7}L${width * 0.35} ${height * 0.5}L${width} ${height * 0.78}V${height}z" fill="hsl(${hue} 50% 13%)"/>` +
    `<text x="${width / 2}" y="${height - 60}" fill="#fff" font-family="Georgia" font-size="46" text-anchor="middle">${title}</text></svg>`
  // Encoding is needed because the drawing contains `#`, in `url(#sky)` and `#fff`, which would
  // otherwise cut the address off as a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/**
 * A flat description of a title. `offline` and `playParameters` are left out because `makeVideo`
 * fills those nested objects from the plain fields below.
 */
export interface Shown extends Partial<Omit<Video, 'offline' | 'playParameters'>> {
  status?: OfflineStatus
  progress?: number
  isDigitalCopy?: boolean
  /** The fraction that was watched. */
  played?: number
  /** Rented, with so many milliseconds left. */
  left?: number
}

/**
 * Counts every title made, in whatever module. Id, ticket, picture colour and duration derive from
 * it, so a title inserted earlier shifts those of all that follow.
 */
let made = 0

export function makeVideo(title: string, shown: Shown = {}): Video {
  const {
    status = OfflineStatus.Unknown,
    progress = 0,
    isDigitalCopy = false,
    played,
    left,
    ...fields
  } = shown
  const id = `video-${++made}`
  const video = new Video(id, title, drawPicture(title, made * 47), id, id)
  // `fields` comes last and overrides the defaults. `left` decides between sale and rental: `11.4
  // * MINUTE` gives a deadline 684,000 ms from now, and `-DAY` one that passed a day ago.
  Object.assign(video, {
    videoType: VideoType.Movie,
    ticketId: `ticket-${made}`,
    duration: 80 + made,
    commercializationUsage: left === undefined ? CommercializationUsage.Sell : CommercializationUsage.Rent,
    maxWatchingDate: left === undefined ? 0 : Date.now() + left,
    ...fields,
  })
  // The download gets an id only once it has progress: a title queued at 0 has an empty one, while
  // one stopped at 67 carries the video's id.
  Object.assign(video.offline, { status, downloadProgress: progress, isDigitalCopy, id: progress ? id : '' })
  // Compared with `undefined`, so 0 also counts as played. With a duration of 1 the position is
  // the fraction itself: 0.35 means 35 % watched.
  if (played !== undefined) {
    Object.assign(video.playParameters, {
      hasBeenPlayed: true,
      playbackDuration: 1,
      currentPlaybackPosition: played,
    })
  }
  return video
}

/**
 * Built when the module loads, so the rentals' deadlines count from then: "Expires in minutes"
 * passes its deadline if the page stays open for about 11 minutes.
 */
export const videosByState: [state: string, video: Video][] = [
  ['Bought', makeVideo('Les Nuits de Brume')],
  ['Rented, HD', makeVideo('Marée basse', { left: 5.1 * DAY, availableQuality: QUALITY.HD })],
  ['Expires in minutes', makeVideo('Le 6 h 12 pour Brumeval', { left: 11.4 * MINUTE, csa: CsaLevel.Csa12 })],
  ['Expired', makeVideo('Trois clés', { left: -DAY, status: OfflineStatus.Finished, progress: 100 })],
  ['Being prepared', makeVideo('Orbite lente', { status: OfflineStatus.Creating })],
  ['Queued', makeVideo('Quarante ruches en ville', { status: OfflineStatus.Queued })],
  ['Begins', makeVideo('Cent quatre nuits', { status: OfflineStatus.Started })],
  ['Downloading', makeVideo('Les Corsaires du lavoir', { status: OfflineStatus.Started, progress: 42 })],
  ['Paused', makeVideo('Profondeur moins mille', { status: OfflineStatus.Stopped, progress: 67 })],
  ['Failed', makeVideo('Corbeval', { status: OfflineStatus.Error, progress: 23 })],
  [
    'Downloaded',
    makeVideo('Sous la neige, les abeilles', {
      status: OfflineStatus.Finished,
      progress: 100,
      left: 30 * DAY,
    }),
  ],
  [
    'Digital copy, HD',
    makeVideo('Nuit blanche à Port-Sélune', {
      status: OfflineStatus.Finished,
      progress: 100,
      isDigitalCopy: true,
      availableQuality: QUALITY.HD,
      downloadQuality: REQUESTED_QUALITY.MAXIMUM,
      csa: CsaLevel.Csa16,
    }),
  ],
  ['Played in part', makeVideo('Zéphyrin', { status: OfflineStatus.Finished, progress: 100, played: 0.35 })],
  ['Played, not downloaded', makeVideo('Le Journal', { played: 0.8 })],
  ['Without a picture', makeVideo('Sans affiche', { coverUrl: '' })],
]
