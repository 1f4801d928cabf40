import { HistoryStore } from '@/renderer/model/history/HistoryStore'
import type { ModuleOf } from '../tables'

/** The downloads of this run, in the order in which they were asked for. */
export function createHistory(): ModuleOf<'History'> {
  return {
    namespaced: true,
    state: new HistoryStore(),
    getters: { downloads: (state) => state.downloads },
    mutations: {
      addDownload: (state, video) => state.addDownload(video),
      clearDownloads: (state) => state.clearDownloads(),
    },
    actions: {
      reset: ({ commit }) => commit('clearDownloads'),
    },
  }
}
