/*
 * Answers questions about the library by filtering, sorting and looking up titles in the content
 * store. Some entries give a value, others a function that takes an id, a user or a sort order and
 * searches at each call. Lists of the user's own titles pass `mayUsePlatform` and a household
 * check, while download lists start from `getOfflineVideos`, which spans households. `inStatus`
 * narrows that list by status; `inBackup` goes through all videos instead. `withSeasons` folds
 * episodes into seasons for both mixed lists.
 */
import { DigitalCopyBackupStatus, OfflineStatus } from '@/constants'
import type { User } from '@/renderer/model/authentication/User'
import type { AnyContent, ContentStore } from '@/renderer/model/contents/ContentStore'
import { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import { Serie } from '@/renderer/model/contents/Serie'
import { Video } from '@/renderer/model/contents/Video'
import type { GettersOf } from '../tables'
import type { ContentsMembers } from './members'

/** Reads of the user's titles. Lists are in the order of the state unless their name says otherwise. */
export const getters: GettersOf<'Contents'> = {
  isFetching: (state) => state.isFetching,
  isCheckingLicense: (state) => state.isCheckingLicense,
  isReading: (state) => state.isReading,
  isListed: (state) => state.isListed,
  categories: (state) => state.categories,
  getCategoryFromId: (state) => (id) => state.getCategoryFrom(id),
  getHighlightsFromCategory: (state) => (id, sortType) => state.getHighlightsFromCategory(id, sortType),
  getContentsFromCategory: (state) => (id, sortType, filterType) =>
    state.getContentsFromCategory(id, sortType, filterType),
  // Without a user there is no household to compare, so the list is empty.
  getUserContentsFromCategory: (state) => (id, user, sortType, filterType) =>
    user ? state.getUserContentsFromCategory(id, user.householdId, sortType, filterType) : [],
  getOfflineContentsFromCategory: (state) => (id, sortType, filterType) =>
    state.getContentsFromCategory(id, sortType, filterType).filter((content) => hasDownload(state, content)),

  getAllVideos: (state) => (user, offline) => state.filterVideos(isWatchableBy(user, offline)),
  // Series are not checked for expired tickets, as videos are: one whose episodes have all expired
  // is still listed.
  getAllSeries: (state) => (user, offline) =>
    mayUsePlatform(user, offline) ? state.series.filter(isHeldBy(user)) : [],
  // Expired episodes go before the folding, so a season needs at least one watchable episode to
  // appear. The sort comes last because seasons and packs are appended behind the films.
  getAllContents: (state) => (user, offline, sortType) => {
    // Not redundant with the check in `isWatchableBy`: it holds back the packs too, and narrows
    // `user` for their filter.
    if (!mayUsePlatform(user, offline)) return []
    const videos = state.filterVideos(isWatchableBy(user, offline))
    return state.arrange([...withSeasons(state, videos), ...state.packs.filter(isHeldBy(user))], sortType)
  },

  getEpisodes: (state) => state.filterVideos((video) => video.isEpisode),
  getVideoFromId: (state) => (id) => state.getVideoFromId(id),
  getVideoFromVideoId: (state) => (videoId) => state.getVideoFromVideoId(videoId),
  getSeasonFromId: (state) => (id) => state.getSeasonFromId(id),
  getVideosForSeason: (state) => (id) => state.getVideosFromSeason(id),
  getSerieFromId: (state) => (id) => state.getSerieFromId(id),
  getSerieForSeason: (state) => (seasonId) => state.getSerieFromSeason(seasonId),
  getSeasonsFromSerie: (state) => (serieId) => state.getSeasonsFromSerie(serieId),
  getDefaultSeasonFromSerie: (state) => (serieId) => state.getDefaultSeasonFromSerie(serieId),
  getOrderedEpisodesFromSeason: (state) => (seasonId) => state.getOrderedEpisodesFromSeason(seasonId),
  getOrderedVideosForSerie: (state) => (serieId) => state.getOrderedVideosForSerie(serieId),
  getOrderedEpisodesNumber: (state) => (serieId) => state.getOrderedVideosForSerie(serieId).length,
  getDownloadedVideosForSerie: (state) => (serieId) => state.getDownloadedVideosForSerie(serieId),
  getDownloadedVideosForSeason: (state) => (seasonId) =>
    state.filterVideosFromSeason(seasonId, (video) => video.isDownloaded),
  getDownloadingVideosForSeason: (state) => (seasonId) =>
    state.filterVideosFromSeason(seasonId, (video) => video.isDownloading),
  getPackFromId: (state) => (id) => state.getPackFromId(id),
  getVideosForPack: (state) => (packId) => state.getVideosFromPack(packId),
  getDownloadedVideosForPack: (state) => (packId) => state.getDownloadedVideosFromPack(packId),

  getOfflineVideos: (state) => state.filterVideos((video) => video.isOffline),
  getOfflineContents: (state, getters) => withSeasons(state, getters.getOfflineVideos),
  getOfflineVideoFromId: (_, getters) => (id) => getters.getOfflineVideos.find((video) => video.id === id),
  findOfflineVideoFromVideoId: (_, getters) => (videoId) =>
    getters.getOfflineVideos.find((video) => video.videoId === videoId),
  getDigitalCopies: (_, getters) => getters.getOfflineVideos.filter((video) => video.isDigitalCopy),
  // Leaves out the user's own household, so his own copy is not found here. Without a user the
  // answer is undefined.
  getDigitalCopyForVideo: (_, getters) => (currentUser, video) =>
    currentUser &&
    getters.getDigitalCopies.find(
      (copy) => copy.householdId !== currentUser.householdId && copy.playId === video.playId,
    ),
  getDownloadingVideos: (_, getters) => getters.getOfflineVideos.filter((video) => video.isDownloading),
  getResumableOfflineVideos: inStatus(
    OfflineStatus.Broken,
    OfflineStatus.Stopped,
    OfflineStatus.Queued,
    OfflineStatus.Started,
  ),
  getDownloadStartedVideos: inStatus(OfflineStatus.Started),
  getCreatingOrCreatedVideos: inStatus(OfflineStatus.Creating, OfflineStatus.Created),
  // Two passes, since a single filter for both statuses would keep the order of the state and mix
  // queued videos with running ones. The queued ones are in state order here, unlike in
  // `getQueuedVideos`.
  getPausableVideos: (state, getters) => [
    ...inStatus(OfflineStatus.Started)(state, getters),
    ...inStatus(OfflineStatus.Queued)(state, getters),
  ],
  // `sort` works in place, here on the new array that `inStatus` has filtered; on
  // `getOfflineVideos` itself it would reorder a list that other getters read.
  getQueuedVideos: (state, getters) => inStatus(OfflineStatus.Queued)(state, getters).sort(oldestFirst),
  getChoosingQualityVideos: (state) => state.filterVideos((video) => video.chooseQualityFlag),
  getBackupVideos: (state) =>
    state.filterVideos(
      ({ offline, lent }) => !lent && offline.backupStatus !== DigitalCopyBackupStatus.Unknown,
    ),
  getPendingBackupVideos: inBackup(DigitalCopyBackupStatus.Downloading, DigitalCopyBackupStatus.Turning),
  getFinishedBackupVideos: inBackup(DigitalCopyBackupStatus.Done, DigitalCopyBackupStatus.Error),
  getFinishedBackupVideosLength: (_, getters) => getters.getFinishedBackupVideos.length,
  // Failed backups don't count: with two done and one failed this is 2, while
  // `getFinishedBackupVideosLength` is 3.
  getDoneBackupVideosLength: (state) => inBackup(DigitalCopyBackupStatus.Done)(state).length,
}

/** Whether the platform's titles are shown: only to a user who may use the service, and not in offline mode. */
function mayUsePlatform(user: User | undefined, offline: boolean): user is User {
  return Boolean(user?.mayUsePlatform && !offline)
}

function isHeldBy(user: User) {
  return ({ householdId }: { householdId?: string }) => householdId === user.householdId
}

/**
 * Access is settled once, before the list is walked; the returned test then runs for each video.
 */
function isWatchableBy(user: User | undefined, offline: boolean): (video: Video) => boolean {
  if (!mayUsePlatform(user, offline)) return () => false
  const isHis = isHeldBy(user)
  return (video) => video.isTicket && !video.ticketExpired && isHis(video)
}

/**
 * A video whose download is in error counts too. What is neither a video, a series nor a pack
 * gives false.
 */
function hasDownload(state: ContentStore, content: AnyContent): boolean {
  if (content instanceof Video) return content.isDownloaded || content.isInError
  if (content instanceof Serie) return state.getDownloadedVideosForSerie(content.id).length > 0
  return content instanceof Pack && state.getDownloadedVideosFromPack(content.id).length > 0
}

/** Seasons, after the films, in place of their episodes. An episode whose season is unknown stays. */
function withSeasons(state: ContentStore, videos: Video[]): (Video | Season)[] {
  const parents = new Set(videos.filter((video) => video.isEpisode).map((video) => video.parentId))
  const seasons = state.filterSeasons((season) => parents.has(season.id))
  // Built from the seasons that were found, not from `parents`: otherwise episodes of an unknown
  // season would vanish with nothing in their place. For a film and episodes of S1 and S2, with
  // only S1 in the state, the result is the film, the episodes of S2, then S1.
  const shown = new Set<string | undefined>(seasons.map((season) => season.id))
  return [...videos.filter((video) => video.isMovie || !shown.has(video.parentId)), ...seasons]
}

/** Filters the few videos on this machine, not all, since every change of a status runs this again. */
function inStatus(...statuses: OfflineStatus[]) {
  return (_: ContentStore, { getOfflineVideos }: Pick<ContentsMembers['getters'], 'getOfflineVideos'>) =>
    getOfflineVideos.filter(({ offline }) => statuses.includes(offline.status))
}

function inBackup(...statuses: DigitalCopyBackupStatus[]) {
  // Does not start from `getOfflineVideos`, so a video with a backup status counts even when it is
  // not offline.
  return (state: ContentStore) =>
    state.filterVideos(({ offline, lent }) => !lent && statuses.includes(offline.backupStatus))
}

/** Of videos that were requested together, the one with the most progress comes first. */
function oldestFirst(a: Video, b: Video): number {
  // Equal dates give 0, which lets the progress decide: for 20 and 60 the result is 40, so the
  // second video comes first.
  return a.downloadDate - b.downloadDate || b.downloadProgress - a.downloadProgress
}
