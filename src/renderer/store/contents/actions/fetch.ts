/*
 * Fills the contents state with the downloaded titles and empties it when a session ends. A fetch
 * reads the local records while the platform's list is requested, then renews licences and checks
 * tickets. The sessions are tied together by one shared promise: a reset stores there the wait for
 * its paused downloads, and the next local read starts only once that has settled. After the new
 * contents are committed, lost backups are marked and interrupted removals are taken up again.
 */
import { AuthentState, DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { CategoryService } from '@/renderer/business/contentStorage/CategoryService'
import { PackService } from '@/renderer/business/contentStorage/PackService'
import { SeasonService } from '@/renderer/business/contentStorage/SeasonService'
import { SerieService } from '@/renderer/business/contentStorage/SerieService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { User } from '@/renderer/model/authentication/User'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { nextTurn } from '@/renderer/utils/turns'
import type { ActionsOf, Context, RootState } from '../../tables'
import {
  collectionsOf,
  hasLostBackup,
  takeOrders,
  withCopies,
  withListed,
  withoutStaleRecords,
} from '../local-videos'
import { forgetRenewals } from './module-update'
import { removeFilm } from './remove'
import { forgetTroubles } from './troubles'
import { isUnderWay, nothingUnderWay } from './under-way'

/** Resolves when the last session's downloads stand still: until then their records still change. */
let lastSession: Promise<unknown> = Promise.resolve()

export const fetchActions: ActionsOf<'Contents', 'reset' | 'fetchCategories' | 'fetchLocalVideos'> = {
  /** The downloads of the user who leaves are paused until he is back. */
  reset({ commit, dispatch }) {
    log.info('[Contents][A] reset')
    // Dispatched before the store is emptied below, while it still holds the videos. The promise
    // is kept instead of awaited, so the reset itself completes at once and the next local read
    // does the waiting.
    lastSession = standStill(dispatch('pauseAll', { flagForResume: true }))
    ExpirationService.getInstance().reset()
    forgetTroubles()
    forgetRenewals()
    commit('setAllContents', new ContentStore())
    commit('setIsReading', false)
    commit('setIsListed', false)
    commit('setIsFetching', false)
    commit('setIsCheckingLicence', false)
  },

  async fetchCategories({ state, commit, dispatch, rootState }, { offline }) {
    log.info('[Contents][A] fetchCategories')
    commit('setIsFetching', true)
    try {
      const local = dispatch('fetchLocalVideos')
      // A failed local read must not hold back the platform's list, so this variant always
      // resolves. The failure itself is thrown later, by the last await of the block.
      const isRead = local.catch(() => undefined)
      await (offline ? isRead : dispatch('fetchVYK', { after: isRead }))
      // Looked up only now, since the connection state may have changed during the awaits above.
      if (isConnected(rootState)) await dispatch('renewAllPersistentLicenses')
      ExpirationService.getInstance().checkTicketValidity(state.videos)
      await local
    } finally {
      // Needed when the local read fails before it clears this flag itself.
      commit('setIsReading', false)
      commit('setIsFetching', false)
    }
  },

  async fetchLocalVideos(context) {
    log.info('[Contents][A] fetchLocalVideos')
    const { state, getters, commit, rootState } = context
    commit('setIsReading', true)
    await lastSession
    const start = performance.now()
    // The ids in the store before the read. Set against the getter's value afterwards, they show
    // which films came or went while the records were loading.
    const before = new Set(getters.getOfflineVideos.map(({ id }) => id))
    const [records, seasons, series, packs, categories] = await Promise.all([
      readVideos(rootState.Authentication.currentUser),
      SeasonService.getInstance().getAll(),
      SerieService.getInstance().getAll(),
      PackService.getInstance().getAll(),
      CategoryService.getInstance().getAll(),
    ])
    log.info('time to get offline contents ', Math.round(performance.now() - start))
    await nextTurn()

    const videos = withoutStaleRecords(records, before, getters.getOfflineVideos)
    const collections = collectionsOf(videos, { seasons, series, packs })
    takeOrders(videos, collections)
    const contents = new ContentStore(videos, collections.seasons, collections.series, collections.packs)
    contents.categories = categories
    commit('setAllContents', isConnected(rootState) ? withListed(contents, state) : contents)
    // Cleared before the repairs, so that the films count as read without waiting for them.
    commit('setIsReading', false)
    commit('checkTickets')
    await forgetLostBackups(context, before)
    // Not awaited: the removals may outlast this action, and their failures are only logged.
    repairDownloads(context)
  },
}

/**
 * Never rejects, because every later local read awaits the result and would fail with it.
 */
async function standStill(pause: Promise<void>): Promise<void> {
  try {
    // A pause that fails still leads on to the two waits below.
    await Promise.allSettled([pause])
    await nothingUnderWay()
    await DownloadService.getInstance().standStill()
  } catch (error) {
    log.error('A download goes on for a user who has left: ', error)
  }
}

/** Without a user who may use the service, only the digital copies are read: they belong to this machine. */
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
  // The second argument is true for a film that the store did not hold before the read. With a
  // known and both a and b now offline, it is false for a and true for b.
  const lost = getters.getOfflineVideos.filter((video) => hasLostBackup(video, !known.has(video.id)))
  const status = DigitalCopyBackupStatus.Unknown
  // One update that fails neither stops the others nor fails the fetch.
  await Promise.allSettled(lost.map(({ id }) => dispatch('updateVideoBackupStatus', { id, status })))
}

/**
 * Finishes, in the background, the removals that a failure or the end of the application has interrupted. Those of a
 * lent film wait for its own household, or for this one to take it over.
 */
function repairDownloads(context: Context<'Contents'>): void {
  log.info('[Contents][A] updateOfflineContents')
  const repair = (video: Video) => {
    // Removal comes first: a film marked as removed goes entirely, whatever replaced files it
    // still lists.
    if (video.offline.status === OfflineStatus.Removed) return removeFilm(context, video)
    return video.offline.replaced.length ? context.dispatch('removeReplaced', video) : undefined
  }
  for (const video of context.getters.getOfflineVideos) {
    // A film with an operation under way is left to it, so that the two don't work on the same
    // files.
    if (video.lent || isUnderWay(video.id)) continue
    repair(video)?.catch((error: unknown) => log.error(`The download of ${video.id} stays broken: `, error))
  }
}

function isConnected({ Authentication }: RootState): boolean {
  return Authentication.authenticationState === AuthentState.Connected
}
