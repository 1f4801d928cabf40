/*
 * Builds the store module of the titles and ties it to the download service. One observed
 * `ContentStore` is both the module's state and what the service's callbacks read and change, so
 * that download events reach the getters without a dispatched action. On their way, starts and
 * real growth of the data are also noted in `transfers`, the record that `noteFailure` works with.
 * The module's actions are merged from groups and pass through `boundToSession` together.
 */
import { OfflineStatus } from '@/constants'
import { DownloadStorage } from '@/renderer/business/contentStorage/DownloadStorage'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { hasGrown } from '@/renderer/business/download/progress'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { observed } from '@/renderer/model/contents/observed'
import { boundToSession } from '../session-bound'
import type { ModuleOf } from '../tables'
import { backupActions } from './actions/backup'
import { collectionActions } from './actions/collections'
import { fetchActions } from './actions/fetch'
import { folderActions } from './actions/folders'
import { imageActions } from './actions/images'
import { licenceActions } from './actions/licences'
import { metadataActions } from './actions/metadata'
import { moduleUpdateActions } from './actions/module-update'
import { pauseActions } from './actions/pause'
import { platformActions } from './actions/platform'
import { playbackActions } from './actions/playback'
import { queueActions } from './actions/queue'
import { removeActions } from './actions/remove'
import { replacedActions } from './actions/replaced'
import { transfers } from './actions/troubles'
import { withLines } from './getter-lines'
import { getters } from './getters'
import { mutations } from './mutations'

/** The titles that the window knows, with each video's download, licence, play and backup state. */
export function createContents(): ModuleOf<'Contents'> {
  const state = observed(new ContentStore())
  // The callbacks call the mutations as plain functions, past `commit`, so whatever listens for
  // commits does not learn of these changes.
  DownloadService.getInstance().setDownloadStorage(new DownloadStorage(), {
    findVideo: (id) => state.getVideoFromId(id),
    setOfflineVideoStored: (change) => mutations.setOfflineVideoStored(state, change),
    setOfflineSessionId: (change) => mutations.setOfflineSessionId(state, change),
    setOfflineStatus: (change) => {
      if (change.status === OfflineStatus.Started) transfers.begin(change.id)
      mutations.setOfflineStatus(state, change)
    },
    setOfflineProgress: (change) => {
      // Read before the mutation, which puts the new progress in its place; afterwards there would
      // be nothing to compare.
      const before = state.getVideoFromId(change.id)?.offline.downloadProgressById
      // A report without growth does not count as a transfer, so a stalled download that keeps
      // reporting is not taken for a moving one.
      if (hasGrown(before, change.progress.downloadProgressById)) transfers.pass(change.id)
      mutations.setOfflineProgress(state, change)
    },
  })
  return {
    namespaced: true,
    state,
    getters: withLines(getters),
    mutations,
    actions: boundToSession({
      ...fetchActions,
      ...platformActions,
      ...metadataActions,
      ...imageActions,
      ...collectionActions,
      ...playbackActions,
      ...queueActions,
      ...pauseActions,
      ...removeActions,
      ...replacedActions,
      ...licenceActions,
      ...moduleUpdateActions,
      ...folderActions,
      ...backupActions,
    }),
  }
}
