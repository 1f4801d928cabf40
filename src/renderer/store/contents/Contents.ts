import { i18n } from '@/i18n'
import { DownloadStorage } from '@/renderer/business/contentStorage/DownloadStorage'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { ContentApiFactory } from '@/renderer/business/servicePlatform/vod/ContentApiFactory'
import type { User } from '@/renderer/model/authentication/User'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { VodError } from '@/renderer/model/error/VodError'
import { MessageOverlayService } from '@/renderer/services/MessageOverlayService'
import { log } from '@/renderer/utils/log'
import { observed } from '@/renderer/utils/observed'
import { isDisconnectedError, isMaintenanceError } from '../session-errors'
import type { ActionsOf, GettersOf, MutationsOf } from '../tables'
import { backupActions } from './actions/backup'
import { folderActions } from './actions/folders'
import { licenceActions } from './actions/licences'
import { pauseActions } from './actions/pause'
import { playbackActions } from './actions/playback'
import { queueActions } from './actions/queue'
import { removeActions } from './actions/remove'
import { statusActions } from './actions/status'
import { getters } from './getters'
import { mutations } from './mutations'

/** The titles that the window knows, with each video's download, licence, play and backup state. */
export function createContents(): {
  namespaced: true
  state: ContentStore
  getters: GettersOf<'Contents'>
  mutations: MutationsOf<'Contents'>
  actions: Partial<ActionsOf<'Contents'>>
} {
  const state = observed(new ContentStore())
  DownloadService.getInstance().setDownloadStorage(new DownloadStorage(), (id) => state.getVideoFromId(id))
  return {
    namespaced: true,
    state,
    getters,
    mutations,
    actions: {
      ...statusActions,
      ...playbackActions,
      ...queueActions,
      ...pauseActions,
      ...removeActions,
      ...licenceActions,
      ...folderActions,
      ...backupActions,

      reset({ commit }) {
        log.info('[Contents][A] reset')
        commit('setAllContents', new ContentStore())
        commit('setIsFetching', false)
      },

      async fetchCategories({ commit, dispatch, rootState }, { offline }) {
        log.info('[Contents][A] fetchCategories')
        const user = rootState.Authentication.currentUser
        const api = ContentApiFactory.getInstance().api
        if (offline || !api || !user || !mayUsePlatform(user)) return
        // What comes for a user who has signed out meanwhile concerns nobody.
        const isCurrent = () => rootState.Authentication.currentUser === user
        commit('setIsFetching', true)
        try {
          const contents = await api.getAllContents(user)
          if (isCurrent()) commit('setAllContents', contents)
        } catch (error) {
          if (isCurrent() && !isDisconnectedError(error) && !isMaintenanceError(error)) {
            void explain(error).then(() => {
              if (isCurrent()) return dispatch('Authentication/goOffline', undefined, { root: true })
            })
          }
          throw error
        } finally {
          if (isCurrent()) commit('setIsFetching', false)
        }
      },
    },
  }
}

/** The user goes on with what he has on this machine. The platform's own refusals were shown when they came. */
async function explain(error: unknown): Promise<void> {
  if (error instanceof VodError) return
  const content = i18n.t('ERROR_GET_ALL_VIDEO')
  await MessageOverlayService.getInstance().warn({ content, html: true })
}

function mayUsePlatform(user: User): boolean {
  return user.isRegistered && user.inAllowedCountry
}
