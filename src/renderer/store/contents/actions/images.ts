/*
 * Reads one image of a title from the keeper for its type and commits it to the state.
 */
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { log } from '@/renderer/utils/log'
import type { ActionsOf } from '../../tables'
import { collectionStores } from './collections'

/** Who keeps the images of each kind of title. */
const keepers = {
  VIDEO: DownloadService.getInstance(),
  SEASON: collectionStores.seasons,
  SERIE: collectionStores.series,
  PACK: collectionStores.packs,
}

export const imageActions: ActionsOf<'Contents', 'readImage'> = {
  async readImage({ commit }, { content, image }) {
    const { id, type } = content
    // A failed read is logged and still commits, with an empty string as its data, so the action
    // does not reject.
    const data = await keepers[type].getImage(id, image).catch((error: unknown) => {
      log.error(`An image of ${id} cannot be read: `, error)
      return ''
    })
    commit('setImage', { content, image, data })
  },
}
