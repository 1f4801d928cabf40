/*
 * Types the history module's state, actions, mutations and getters, each mutation with its payload
 * as a parameter.
 */
import type { HistoryStore } from '@/renderer/model/history/HistoryStore'
import type { Video } from '@/renderer/model/contents/Video'

export type HistoryState = HistoryStore

export interface HistoryMembers {
  actions: { reset(): void }
  mutations: {
    addDownload(video: Video): void
    clearDownloads(): void
  }
  getters: { downloads: Video[] }
}
