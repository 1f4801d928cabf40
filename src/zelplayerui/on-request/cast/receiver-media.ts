/** What a receiver says of the film that it plays, in the player's own terms. */
import { MediaType, RecordStatus, TextKind, VideoType } from '../../enumerations'
import type { ChannelData, ContentData, TrackInfo } from '../../types'

/**
 * The framework leaves metadata and custom data untyped. These types describe what is read from
 * them, but nothing checks it at run time.
 */
export type ReceiverMedia = chrome.cast.media.MediaInfo & {
  metadata?: Metadata | null
  customData?: CustomData | null
  /** Seconds since the epoch. */
  startAbsoluteTime?: number
}

interface Channel {
  id: string
  name?: string
  zappingNumber?: number
  logo?: string
}

/**
 * Films, episodes and channels share this one shape, so each field may be missing.
 */
interface Metadata {
  title?: string
  images?: { url: string }[]
  contentRating?: ContentData['csa']
  season?: number
  episode?: number
  seriesTitle?: string
  episodesCount?: number
  channel?: Channel
}

interface CustomData {
  /** "NPVR" for a recording of the operator, which brings its own times. */
  service?: string
  status?: string
  startTime?: number
  endTime?: number
  duration?: number
  channel?: Channel
}

/**
 * `null` means that the receiver has sent no metadata, and so there is nothing to show.
 */
export function toContent(media: ReceiverMedia): ContentData | null {
  const { metadata, customData } = media
  if (!metadata) return null
  // The first image counts. Without one the logo of the channel takes its place.
  const cover = metadata.images?.[0]?.url ?? metadata.channel?.logo
  // The parts at the end are spread only when their condition holds. Their order matters: a
  // recording's `duration` overrides the one above, so 8 replaces 60. A season that is missing or
  // 0 leaves out the episode number too.
  return {
    id: media.contentId,
    title: metadata.title,
    summary: '',
    duration: media.duration ?? undefined,
    csa: metadata.contentRating,
    diffusionDate: media.startAbsoluteTime,
    covers: cover ? [{ format: 'COVER', url: cover }] : [],
    ...(metadata.season && {
      season: {
        number: metadata.season,
        serieTitle: metadata.seriesTitle ?? '',
        episodesCount: metadata.episodesCount,
      },
      episodeNumber: metadata.episode,
    }),
    ...(customData?.service === 'NPVR' && {
      type: VideoType.RECORD,
      recordStatus: customData.status === 'IN_RECORDING' ? RecordStatus.RECORDING : RecordStatus.RECORDED,
      recordStartTime: customData.startTime,
      recordEndTime: customData.endTime,
      duration: customData.duration,
    }),
  }
}

/**
 * The channel in the custom data is taken whole if there is one. It is not merged with that of the
 * metadata.
 */
export function toChannel({ metadata, customData }: ReceiverMedia): ChannelData | null {
  const channel = customData?.channel ?? metadata?.channel
  if (!channel) return null
  const { id, name, zappingNumber, logo } = channel
  // A receiver gives a single logo, which serves for both shapes.
  return { id, name, zappingNumber, logos: { default: logo, square: logo } }
}

/** The receiver names the tracks that are on by their ids: first the sound, then the subtitles, if there are any. */
export function toTracks(
  media: ReceiverMedia,
  [audio, text]: readonly number[],
): Record<'audioTracks' | 'textTracks', TrackInfo[]> {
  const { AUDIO, TEXT } = chrome.cast.media.TrackType
  // Marks the track whose id is active. If `active` is undefined no track is selected, as happens
  // to the subtitles for [1], while [1, 8] selects sound 1 and text 8.
  const ofType = (type: chrome.cast.media.TrackType, active: number | undefined) =>
    (media.tracks ?? [])
      .filter((track) => track.type === type)
      .map((track) => ({ ...convertTrack(track), selected: track.trackId === active }))
  return { audioTracks: ofType(AUDIO, audio), textTracks: ofType(TEXT, text) }
}

/**
 * `index` keeps the receiver's own id, which `changeTracks` sends back to switch the track on.
 * `selected` is only a default that `toTracks` overrides.
 */
function convertTrack(track: chrome.cast.media.Track): TrackInfo {
  // The framework writes subtypes in capitals, the player's kinds are compared in lower case. One
  // that matches no kind gives an empty string.
  const subtype = track.subtype?.toLowerCase()
  return {
    id: track.trackContentId,
    index: track.trackId,
    mediaType: track.type === chrome.cast.media.TrackType.AUDIO ? MediaType.Audio : MediaType.Text,
    lang: track.language,
    name: track.name,
    kind: Object.values(TextKind).find((kind) => kind === subtype) ?? '',
    selected: false,
  }
}
