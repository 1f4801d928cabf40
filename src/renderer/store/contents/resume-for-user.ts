/** A download that the user wants to go on: when it can't, he is asked what to do. */
import { i18n } from '@/i18n'
import type { Video } from '@/renderer/model/contents/Video'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { escapeMarkup } from '@/renderer/utils/markup'
import type { WindowStore } from '../tables'
import { isWithoutSpace } from './actions/errors'

type Store = Pick<WindowStore, 'dispatch'>

export async function resumeForUser(store: Store, video: Video): Promise<void> {
  try {
    await store.dispatch('Contents/resume', { video })
  } catch (error) {
    // The action itself has asked him to make room.
    if (!isWithoutSpace(error)) askAfterFailure(store, video)
  }
}

/** Offers to resume the download, or to begin it anew. */
export function askAfterFailure(store: Store, video: Video): void {
  ModalPopinService.getInstance().popin({
    content: i18n.t('DOWNLOAD_ERROR_RESUME', { VIDEO: escapeMarkup(video.title) }),
    html: true,
    button1: { label: i18n.t('RESUME'), cb: () => void resumeForUser(store, video) },
    button2: {
      label: i18n.t('DOWNLOAD_REMOVE_RETRY'),
      cb: () => store.dispatch('Contents/removeAndDownload', { video }),
    },
  })
}
