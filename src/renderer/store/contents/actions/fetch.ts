import { AuthentState, DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { CategoryService } from '@/renderer/business/contentStorage/CategoryService'
import { PackService } from '@/renderer/business/contentStorage/PackService'
import { SeasonService } from '@/renderer/business/contentStorage/SeasonService'
import { SerieService } from '@/renderer/business/contentStorage/SerieService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { Events } from '@/renderer/events'
import type { User } from '@/renderer/model/authentication/User'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Video } from '@/renderer/model/contents/Video'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { nextTurn } from '@/renderer/utils/turns'
import type { ActionsOf, Context, RootState } from '../../tables'
import { hasLostBackup, withCopies, withoutStaleRecords } from '../local-videos'
import { sameUser } from './platform-access'
import { storeNow } from './store-soon'
import { isUnderWay } from './under-way'

/** In the local storage: the decryption module's new version, until the licences were renewed for it. */
export const WIDEVINE_UPDATED = 'widevineUpdated'

/** One that a sign-out has overtaken must not end the next user's. */
let latestFetch = 0

export const fetchActions: ActionsOf<'Contents', 'reset' | 'fetchCategories' | 'fetchLocalVideos'> = {
  reset({ commit }) {
    log.info('[Contents][A] reset')
    storeNow()
    commit('setAllContents', new ContentStore())
    // The next user's library does not wait for the end of this one's.
    commit('setIsFetching', false)
  },

  async fetchCategories({ state, commit, dispatch, rootState }, { offline }) {
    log.info('[Contents][A] fetchCategories')
    const { currentUser } = rootState.Authentication
    const fetch = ++latestFetch
    commit('setIsFetching', true)
    try {
      const local = dispatch('fetchLocalVideos')
      const isRead = local.catch(() => undefined)
      await (offline ? isRead : dispatch('fetchVYK', { after: isRead }))
      if (localStorage.getItem(WIDEVINE_UPDATED) && isConnected(rootState)) {
        await dispatch('renewAllPersistentLicenses')
        localStorage.removeItem(WIDEVINE_UPDATED)
      }
      ExpirationService.getInstance().checkTicketValidity(state.videos)
      await local
    } finally {
      if (fetch === latestFetch) {
        commit('setIsFetching', false)
        // Whoever has signed in meanwhile was kept waiting.
        const user = rootState.Authentication.currentUser
        if (user && user !== currentUser) bus.$emit(Events.REFRESH_VIDEO)
      }
    }
  },

  async fetchLocalVideos(context) {
    log.info('[Contents][A] fetchLocalVideos')
    const { getters, commit, rootState } = context
    const start = performance.now()
    const isCurrent = sameUser(rootState)
    const before = new Set(getters.getOfflineVideos.map(({ id }) => id))
    const [videos, seasons, series, packs, categories] = await Promise.all([
      readVideos(rootState.Authentication.currentUser),
      SeasonService.getInstance().getAll(),
      SerieService.getInstance().getAll(),
      PackService.getInstance().getAll(),
      CategoryService.getInstance().getAll(),
    ])
    log.info('time to get offline contents ', Math.round(performance.now() - start))
    await nextTurn()
    if (!isCurrent()) return

    const contents = new ContentStore(
      withoutStaleRecords(videos, before, getters.getOfflineVideos),
      seasons,
      series,
      packs,
    )
    contents.categories = categories
    commit('setAllContents', contents)
    await forgetLostBackups(context, before)
    repairDownloads(context)
  },
}

/** Of a user who may not use the service, as of nobody, only the digital copies count: they belong to this machine. */
async function readVideos(user: User | undefined): Promise<Video[]> {
  const service = DownloadService.getInstance()
  if (!user) log.error('[Contents][A] No authenticated user, display only digital copies')
  const [own, copies] = await Promise.all([
    user?.isRegistered ? service.getDownloadedVideos(user) : [],
    service.getLocalDigitalCopy(),
  ])
  return withCopies(own, copies)
}

async function forgetLostBackups(
  { getters, dispatch }: Context<'Contents'>,
  known: ReadonlySet<string>,
): Promise<void> {
  const lost = getters.getOfflineVideos.filter((video) => hasLostBackup(video, !known.has(video.id)))
  const status = DigitalCopyBackupStatus.Unknown
  await Promise.allSettled(lost.map(({ id }) => dispatch('updateVideoBackupStatus', { id, status })))
}

/** Goes on with the removals and starts that the end of the application interrupted, or a failure. Nobody waits. */
function repairDownloads({ getters, dispatch, rootState }: Context<'Contents'>): void {
  log.info('[Contents][A] updateOfflineContents')
  const repair = (video: Video) => {
    switch (video.offline.status) {
      case OfflineStatus.Removed:
        return dispatch('remove', { video })
      case OfflineStatus.Creating:
      case OfflineStatus.Created:
        // Without the platform the removal would succeed and the new request be refused.
        return isConnected(rootState) ? dispatch('removeAndDownload', { video }) : undefined
      default:
        return video.offline.replaced.length ? dispatch('removeReplaced', video) : undefined
    }
  }
  for (const video of getters.getOfflineVideos) {
    if (isUnderWay(video.id)) continue
    repair(video)?.catch((error: unknown) => log.error(`The download of ${video.id} stays broken: `, error))
  }
}

function isConnected({ Authentication }: RootState): boolean {
  return Authentication.authenticationState === AuthentState.Connected
}
