/*
 * Declares what the Parameters module offers: the payloads of its actions and mutations and the
 * values of its getters. `tables.ts` joins these members with the state type and derives from them
 * the full names, such as "Parameters/sortContent", and the signatures of `dispatch` and `commit`.
 * The context or state that an implementation receives first is added there, so it does not appear
 * here.
 */
import type { ContentFilterType, ContentSortType, ResumingMode } from '@/constants'
import type {
  GlobalParameters,
  ParametersStore,
  SessionParameters,
} from '@/renderer/model/parameters/ParametersStore'

export type ParametersState = ParametersStore

export interface ParametersMembers {
  actions: {
    /** Clears the search; preferences stay. */
    reset(): void
    sortContent(choice: { sort: ContentSortType }): void
    filterContent(choice: { filter: ContentFilterType }): void
    /**
     * The mutation below has the same name: `dispatch` reaches this one, `commit` the other.
     */
    enableAlwaysOnTop(value: boolean): void
  }
  mutations: {
    setDigitalCopyBackup(value: boolean): void
    setLastPlayerVolume(value: number): void
    setAudioOriginalVersion(value: boolean): void
    enableSubtitles(value: boolean): void
    enableStretchedDisplayMode(value: boolean): void
    enableAlwaysOnTop(value: boolean): void
    setResumingMode(mode: ResumingMode): void
    setDownloadFolder(folder: string): void
    setStarting(value: boolean): void
    setNetworkOnline(value: boolean): void
    setMaintenanceMode(value: boolean): void
    setSortType(choice: { sort: ContentSortType }): void
    setConsent(value: boolean): void
    setFilterType(choice: { filter: ContentFilterType }): void
    setContentListScrollPosition(value: number): void
    setSeasonScrollPosition(value: number): void
    setSearchPattern(text: string): void
  }
  getters: {
    /**
     * Getters are declared by their values; `GettersOf` turns them into functions of the state.
     */
    getGlobalParameters: GlobalParameters
    getSessionParameters: SessionParameters
    getSortType: ContentSortType
    getFilterType: ContentFilterType
    getIsStarting: boolean
    getDigitalCopyBackup: boolean
    searchPattern: string
  }
}
