/** What a card shows for a series or a pack: the sum of its downloads, and what can be done with all of them. */
import { OfflineStatus, QUALITY, REQUESTED_QUALITY } from '@/constants'
import { i18n } from '@/i18n'
import type { Video } from '@/renderer/model/contents/Video'
import { plural } from '@/renderer/utils/french'
import { escapeMarkup } from '@/renderer/utils/markup'
import { finishedSign } from './card-rules'

export interface CollectionFlags {
  /** The machine has a network, and the user is not in offline mode. */
  isOnline: boolean
  isRemoving: boolean
}

export type CollectionAction = 'download' | 'changeQuality' | 'remove' | 'open'

/** The texts in which the kinds of collections differ. */
export const serieTexts = {
  download: 'CONTENT_CARD_MENU_SERIE_DOWNLOAD',
  remove: 'CONTENT_CARD_MENU_SERIE_REMOVE',
  changeQuality: 'CONTENT_CARD_MENU_SERIE_REPLACE_QUALITY',
  open: 'CONTENT_CARD_MENU_SERIE_DISPLAY',
  available: 'COVER_SUBTITLE_NB_EPISODE_VALUE',
  downloaded: 'COVER_SUBTITLE_NB_EPISODE_DOWNLOADED',
  removal: 'REMOVE_SERIE_POPIN_HTML',
  lastRemoval: 'REMOVE_SERIE_POPIN_HTML_FREEZED',
} as const

export const packTexts = {
  download: 'CONTENT_CARD_MENU_PACK_DOWNLOAD',
  remove: 'CONTENT_CARD_MENU_PACK_REMOVE',
  changeQuality: 'CONTENT_CARD_MENU_PACK_REPLACE_QUALITY',
  open: 'CONTENT_CARD_MENU_PACK_DISPLAY',
  available: 'COVER_SUBTITLE_NB_VIDEO_VALUE',
  downloaded: 'COVER_SUBTITLE_NB_VIDEO_DOWNLOADED',
  removal: 'REMOVE_PACK_POPIN_HTML',
  lastRemoval: 'REMOVE_PACK_POPIN_HTML_FREEZED',
} as const

export type CollectionTexts = typeof serieTexts | typeof packTexts

/** `total` can be more than the store's `videos`. Without any, whatever is asked of every video counts as true. */
export function collectionCard(
  videos: readonly Video[],
  total: number,
  texts: CollectionTexts,
  { isOnline, isRemoving }: CollectionFlags,
) {
  const downloaded = videos.filter((video) => video.isDownloaded)
  const downloading = downloaded.filter((video) => video.isDownloading)
  const finished = downloaded.filter((video) => video.isFinished)
  const isAllFinished = finished.length === videos.length
  const replaceable = finished.filter(({ lent }) => !lent)
  const isAllLent = finished.length > 0 && replaceable.length === 0

  const count = downloaded.length ? finished.length : total
  const actions: CollectionAction[] = isAllFinished
    ? ['changeQuality', 'remove', 'open']
    : downloaded.length
      ? ['download', 'remove', 'open']
      : ['download', 'open']
  const isOffered: Record<CollectionAction, boolean> = {
    download: isOnline,
    changeQuality: isOnline && !isAllLent,
    remove: true,
    open: true,
  }

  return {
    downloaded,
    notDownloaded: videos.filter((video) => !video.isDownloaded),
    replaceable,
    /** Number of downloads under way. */
    downloading: downloading.length,
    isWaiting:
      isRemoving ||
      (downloading.length > 0 && downloading.every(({ offline }) => offline.status === OfflineStatus.Queued)),
    isHD: videos.every((video) =>
      video.isDownloaded
        ? video.downloadQuality === REQUESTED_QUALITY.MAXIMUM
        : video.availableQuality === QUALITY.HD,
    ),
    sign: finished.length ? finishedSign(videos.every((video) => video.isDigitalCopy)) : undefined,
    subtitle: i18n.t(downloaded.length ? texts.downloaded : texts.available, {
      NB: count,
      TOTAL: total,
      S: plural(count),
    }),
    menu: actions
      .filter((action) => isOffered[action])
      .map((action) => ({ id: texts[action], label: i18n.t(texts[action]), action })),
  }
}

/** The question before a removal, as markup. A frozen application can't download the videos again. */
export function collectionRemovalQuestion(title: string, texts: CollectionTexts, isFrozen: boolean): string {
  return i18n.t(isFrozen ? texts.lastRemoval : texts.removal, { TITLE: escapeMarkup(title) })
}
