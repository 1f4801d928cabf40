/**
 * What the library's screens show for a video: what its download button does, which further actions there are, whether
 * it can be played, and its texts. Cards and rows only lay this out.
 */
import { i18n, type TextKey } from '@/i18n'
import type { Video } from '@/renderer/model/contents/Video'
import { escapeMarkup } from '@/renderer/utils/markup'
import { countdown } from './countdown'

export interface CardFlags {
  /** The machine has a network. */
  networkOnline: boolean
  /** The user's offline mode. */
  isOffline: boolean
  /** The video is being removed. */
  isRemoving: boolean
  /** Milliseconds until the rental ends. */
  remainingTime: number
  /** Percent of the download from which the video can be played. */
  readyToPlayThreshold: number
  /** Milliseconds of remaining time from which days are counted. */
  firstDay: number
}

export type CardAction = 'chooseQuality' | 'pause' | 'resume' | 'remove' | 'giveUpReplacement'

export interface CardMenuItem {
  id: string
  label: string
  action: CardAction
}

export interface VideoCardOffer {
  /** Nothing for a finished download. */
  ring?: {
    action: CardAction
    label: string
    /** For `CircleProgress`. */
    state: { value: number; paused: boolean; error: boolean; progress: boolean; disabled: boolean }
  }
  /** A spinner takes the button's place while something runs that the user can't pause or resume. */
  isWaiting: boolean
  canPlay: boolean
  playLabel: string
  menu: CardMenuItem[]
  availability: string
  /** For a finished download. */
  sign?: { icon: string; tooltip: string }
  /** The fraction that was watched; nothing for what was never played. */
  playback?: number
}

export function videoCard(video: Video, flags: CardFlags): VideoCardOffer {
  const { ring, menu } = offers[downloadState(video)]
  const { title, isFinished } = video
  return {
    ring: ring && {
      action: ring.action,
      label: i18n.t(ring.label, { VIDEO: title }),
      state: {
        value: video.downloadProgress,
        paused: video.downloadPaused,
        error: video.downloadError,
        progress: video.isDownloading,
        disabled: flags.isOffline,
      },
    },
    isWaiting: flags.isRemoving || video.isCreating || video.downloadWaiting,
    canPlay:
      !flags.isRemoving &&
      (isFinished || video.film !== video.offline || video.downloadProgress >= flags.readyToPlayThreshold),
    playLabel: i18n.t('A11Y_PLAY_VIDEO', { VIDEO: title }),
    menu: menu
      .filter((id) => id !== 'REPLACE_QUALITY' || (isOnline(flags) && !video.lent))
      .map((id) => ({ id, label: menuLabel(id, video), action: menuAction(id, video) })),
    availability: availability(video, flags),
    sign: isFinished ? finishedSign(video.isDigitalCopy) : undefined,
    playback: video.hasBeenPlayed ? video.playbackProgress : undefined,
  }
}

type DownloadState = 'none' | 'running' | 'paused' | 'failed' | 'finished'

function downloadState(video: Video): DownloadState {
  if (video.isFinished) return 'finished'
  if (video.downloadError) return 'failed'
  if (!video.isDownloading) return 'none'
  return video.downloadPaused ? 'paused' : 'running'
}

const menuActions = {
  CONTENT_CARD_MENU_VIDEO_DOWNLOAD: 'chooseQuality',
  CONTENT_CARD_MENU_VIDEO_PAUSE: 'pause',
  CONTENT_CARD_MENU_VIDEO_RESUME: 'resume',
  CONTENT_CARD_MENU_VIDEO_RESTART: 'resume',
  CONTENT_CARD_MENU_VIDEO_CANCEL: 'remove',
  REPLACE_QUALITY: 'chooseQuality',
  REMOVE: 'remove',
} as const satisfies Record<string, CardAction>

type MenuId = keyof typeof menuActions

/** Who cancels a download that is to replace a film does not want to lose the film. */
function menuAction(id: MenuId, { keptFilm }: Video): CardAction {
  return keptFilm && id === 'CONTENT_CARD_MENU_VIDEO_CANCEL' ? 'giveUpReplacement' : menuActions[id]
}

interface Offer {
  ring?: { action: CardAction; label: TextKey & `A11Y_VIDEO_${string}` }
  menu: MenuId[]
}

const offers: Record<DownloadState, Offer> = {
  none: {
    ring: { action: 'chooseQuality', label: 'A11Y_VIDEO_DOWNLOAD' },
    menu: ['CONTENT_CARD_MENU_VIDEO_DOWNLOAD'],
  },
  running: {
    ring: { action: 'pause', label: 'A11Y_VIDEO_PAUSE' },
    menu: ['CONTENT_CARD_MENU_VIDEO_PAUSE', 'CONTENT_CARD_MENU_VIDEO_CANCEL'],
  },
  paused: {
    ring: { action: 'resume', label: 'A11Y_VIDEO_RESUME' },
    menu: ['CONTENT_CARD_MENU_VIDEO_RESUME', 'CONTENT_CARD_MENU_VIDEO_CANCEL'],
  },
  failed: {
    ring: { action: 'resume', label: 'A11Y_VIDEO_RESTART' },
    menu: ['CONTENT_CARD_MENU_VIDEO_RESTART', 'CONTENT_CARD_MENU_VIDEO_CANCEL'],
  },
  finished: { menu: ['REPLACE_QUALITY', 'REMOVE'] },
}

function menuLabel(id: MenuId, { isEpisode }: Video): string {
  switch (id) {
    case 'REPLACE_QUALITY':
      return i18n.t('CONTENT_CARD_MENU_VIDEO_REPLACE_QUALITY', {
        CONTENT: i18n.t(isEpisode ? 'OF_THE_EPISODE' : 'OF_THE_FILM'),
      })
    case 'REMOVE':
      return i18n.t('CONTENT_CARD_MENU_VIDEO_REMOVE', {
        CONTENT: i18n.t(isEpisode ? 'THE_EPISODE' : 'THE_FILM'),
      })
    default:
      return i18n.t(id)
  }
}

/** The sign of a complete download. */
export function finishedSign(isDigitalCopy: boolean): { icon: string; tooltip: string } {
  return isDigitalCopy
    ? { icon: 'icon-digital-copy', tooltip: i18n.t('ICON_DIGITAL_COPY_TOOLTIP') }
    : { icon: 'icon-tick_circle', tooltip: i18n.t('ICON_DOWNLOADED_TOOLTIP') }
}

function availability({ isRent, maxWatchingDate }: Video, { remainingTime, firstDay }: CardFlags): string {
  if (!isRent) return i18n.t('COVER_PERMANENT_SUBTITLE')
  if (!maxWatchingDate) return ''
  return remainingTime > 0
    ? i18n.t('COVER_RENT_SUBTITLE', { REMAINING: countdown(remainingTime, firstDay) })
    : i18n.t('EXPIRED_RIGHTS')
}

type Connection = Pick<CardFlags, 'networkOnline' | 'isOffline'>

export function isOnline({ networkOnline, isOffline }: Connection): boolean {
  return networkOnline && !isOffline
}

/** The question before a removal, as markup. A frozen application can't download the video again. */
export function removalQuestion(video: Video, connection: Connection, isFrozen: boolean): string {
  const isAway = !isOnline(connection) && video.isRent
  const question = isFrozen
    ? 'REMOVE_VIDEO_POPIN_HTML_FREEZED'
    : isAway
      ? 'REMOVE_VIDEO_POPIN_HTML_OFFLINE'
      : 'REMOVE_VIDEO_POPIN_HTML'
  return i18n.t(question, { VIDEO: escapeMarkup(video.title) })
}
