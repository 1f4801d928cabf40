/*
 * Asks the platform for the details of a single title, of several titles or of a season, as the
 * signed-in user, and commits the answers to the state.
 */
import { log } from '@/renderer/utils/log'
import type { ActionsOf } from '../../tables'
import { getApi, signedInUser } from './platform-access'

/** Reads the details that the library's lists lack, for the screens of single titles. */
export const metadataActions: ActionsOf<
  'Contents',
  'getContentMetadata' | 'getContentsMetadata' | 'getSeasonMetadata'
> = {
  async getContentMetadata(context, { content, isAskedFor }) {
    log.info(`[Contents][A] getContentMetadata(${content.id})`)
    // Titles that have their details cost no request, so a repeated call is cheap.
    // `getSeasonMetadata` has no such check and asks each time.
    if (content.hasDetailedInfo) return
    const info = await getApi().getContentMetadata(content, signedInUser(context), isAskedFor)
    context.commit('setDetailedInfo', { content, info })
  },

  async getContentsMetadata({ dispatch }, { contents }) {
    log.info('[Contents][A] getContentsMetadata')
    // One request at a time. The first failure rejects the whole action, and the titles after it
    // are not asked for.
    for (const content of contents) await dispatch('getContentMetadata', { content, isAskedFor: true })
  },

  async getSeasonMetadata(context, { season, isAskedFor }) {
    log.info(`[Contents][A] getSeasonMetadata ${season.id}`)
    const { episodes, ...info } = await getApi().getSeasonMetadata(season, signedInUser(context), isAskedFor)
    context.commit('setDetailedInfo', { content: season, info })
    context.commit('setEpisodesMetadata', { content: season, episodes })
  },
}
