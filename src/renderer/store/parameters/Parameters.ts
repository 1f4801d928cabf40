/*
 * Holds the preferences in one ParametersStore with two halves, `global` and `session`, and gives
 * each setting its mutation. Mutations only write the state. The actions for sorting, filtering
 * and staying on top commit first, then bring the menu or the window in line, so a screen that
 * commits directly leaves those two as they were.
 */
import { callShell } from '@/renderer/business/remote/RemoteService'
import {
  createDownloadFolder,
  defaultDownloadFolder,
  videosFolder,
} from '@/renderer/business/preference/download-folder'
import { MenusUtils } from '@/renderer/business/remote/MenusUtils'
import { ParametersStore } from '@/renderer/model/parameters/ParametersStore'
import type { ModuleOf } from '../tables'

/** The user's preferences, which outlive a sign-out, and the flags of this run. */
export function createParameters(): ModuleOf<'Parameters'> {
  // Creating the module touches the disk, since `initialState` makes the default folder.
  return {
    namespaced: true,
    state: initialState(),

    getters: {
      getGlobalParameters: (state) => state.global,
      getSessionParameters: (state) => state.session,
      getSortType: (state) => state.global.sort,
      getFilterType: (state) => state.session.filterType,
      getIsStarting: (state) => state.session.starting,
      getDigitalCopyBackup: (state) => state.global.digitalCopyBackup,
      searchPattern: (state) => state.session.searchPattern,
    },

    mutations: {
      setDigitalCopyBackup: ({ global }, value) => void (global.digitalCopyBackup = value),
      setAudioOriginalVersion: ({ global }, value) => void (global.audio.originalVersion = value),
      enableSubtitles: ({ global }, value) => void (global.subtitles.enabled = value),
      // Stored the other way round: enabling the stretched mode with true sets `normalDisplayMode`
      // to false.
      enableStretchedDisplayMode: ({ global }, value) => void (global.display.normalDisplayMode = !value),
      enableAlwaysOnTop: ({ global }, value) => void (global.display.alwaysOnTop = value),
      setResumingMode: ({ global }, mode) => void (global.play.resumingMode = mode),
      setDownloadFolder: ({ global }, folder) => void (global.download.folder = folder),
      setSortType: ({ global }, { sort }) => void (global.sort = sort),
      setConsent: ({ global }, value) => void (global.consent.enabled = value),

      setLastPlayerVolume: ({ session }, value) => void (session.lastPlayerVolume = value),
      setStarting: ({ session }, value) => void (session.starting = value),
      setNetworkOnline: ({ session }, value) => void (session.networkOnline = value),
      setMaintenanceMode: ({ session }, value) => void (session.maintenanceMode = value),
      // The filter lives in `session`, whereas the sort order lives in `global`.
      setFilterType: ({ session }, { filter }) => void (session.filterType = filter),
      setContentListScrollPosition: ({ session }, value) => void (session.contentListScrollPosition = value),
      setSeasonScrollPosition: ({ session }, value) => void (session.seasonScrollPosition = value),
      setSearchPattern: ({ session }, text) => void (session.searchPattern = text),
    },

    actions: {
      // Clears the search text alone; the sort order, the filter and the scroll positions stay.
      reset({ commit }) {
        commit('setSearchPattern', '')
      },
      sortContent({ commit }, choice) {
        commit('setSortType', choice)
        // The menu item's name is built from the choice: a sort of 'title' would select
        // `sort_by_title`, so each value needs an item of that name.
        MenusUtils.selectMenuItem('sort_by', `sort_by_${choice.sort}`)
      },
      filterContent({ commit }, choice) {
        commit('setFilterType', choice)
        MenusUtils.selectMenuItem('filter_by', `filter_by_${choice.filter}`)
      },
      // Shares its name with the mutation, which stores the value without moving the window. If
      // the shell call fails, the promise rejects and the stored value stays.
      async enableAlwaysOnTop({ commit }, value) {
        commit('enableAlwaysOnTop', value)
        await callShell('window.setAlwaysOnTop', value)
      },
    },
  }
}

/** The default folder is made at each start, also when the user has chosen another. */
function initialState(): ParametersStore {
  // The default folder is derived from the videos folder and made before the state that refers to
  // it exists.
  const videoPath = videosFolder()
  const folder = defaultDownloadFolder(videoPath)
  createDownloadFolder(folder)
  return new ParametersStore(videoPath, folder)
}
