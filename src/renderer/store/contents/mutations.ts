/*
 * Changes the contents state: its lists, the details of titles, and the expiry, download and
 * playback data of videos. A mutation for one video gets an `id`, and `change` looks up the video
 * that the state holds and lets a small function write to it. Details from the platform go through
 * `applyInfo`, which leaves out fields without a value. Episodes that the user has no order for
 * are added on the way, so that their season can show them.
 */
import { DisplayMode, OfflineStatus, VideoType } from '@/constants'
import { ticketRemaining } from '@/renderer/business/content/renewal-rules'
import { toContentInfo } from '@/renderer/business/servicePlatform/vod/content-info'
import { textOf, type ArticleItem } from '@/renderer/business/servicePlatform/vod/platform-items'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'
import type { DownloadTerms } from '@/renderer/model/contents/offline-data'
import { Pack } from '@/renderer/model/contents/Pack'
import { replaceDownload, restoreKeptFilm } from '@/renderer/model/contents/replaced-downloads'
import { Season } from '@/renderer/model/contents/Season'
import { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import type { MutationsOf } from '../tables'
import type { DetailedContent } from './members'

/**
 * What happens often is not logged: progress comes every second, the playing time several times, and thousands of titles
 * can be marked at once.
 */
function logChange(mutation: string, ...values: unknown[]): void {
  // The values are joined as text, so callers pass ids and plain values; an object would show up
  // only as `[object Object]`.
  log.info(`[Contents][M] ${mutation}(${values.join(', ')})`)
}

/** Does nothing for a video that the state no longer holds. */
function change(state: ContentStore, id: string, apply: (video: Video) => void): void {
  // The lookup goes by the order's `id`, not by `videoId`. What `apply` returns is ignored, so the
  // short arrow functions below may return their assignment.
  const video = state.getVideoFromId(id)
  if (video) apply(video)
}

/** The state's changes. What they change of a video reaches its stored record only by the action that commits them. */
export const mutations: MutationsOf<'Contents'> = {
  setIsFetching(state, value) {
    state.isFetching = value
  },
  setIsCheckingLicence(state, value) {
    state.isCheckingLicense = value
  },
  setIsReading(state, value) {
    state.isReading = value
  },
  setIsListed(state, value) {
    state.isListed = value
  },
  setAllContents(state, contents) {
    state.copy(contents)
  },
  mergeContents(state, contents) {
    state.merge(contents)
  },
  addVideo(state, video) {
    state.addVideo(video)
  },
  removeVideo(state, video) {
    state.removeVideo(video)
  },
  addSeason(state, season) {
    state.addSeason(season)
  },
  setVideos(state, videos) {
    state.setVideos(videos)
  },
  setSeasons(state, seasons) {
    state.setSeasons(seasons)
  },
  setSeries(state, series) {
    state.setSeries(series)
  },
  setPacks(state, packs) {
    state.setPacks(packs)
  },
  setCategories(state, categories) {
    state.setCategories(categories)
  },

  setDetailedInfo(state, { content, info }) {
    logChange('setDetailedInfo', content.id)
    const own = ownObject(state, content)
    if (own) applyInfo(own, info)
  },
  // `content` is looked up as a season. If the state has none with this `id`, the episodes are
  // still described or added, but without a parent.
  setEpisodesMetadata(state, { content, episodes = [] }) {
    logChange('setEpisodesMetadata', content.id)
    const season = state.getSeasonFromId(content.id)
    // Set even if no episodes came, since the answer is then complete as well.
    if (season) season.hasAllEpisodes = true
    for (const episode of episodes) {
      // This `id` is compared with `videoId`: an episode that the user has an order for is found
      // under it and only described, and one without is added. Entries without an `id` are
      // skipped.
      const id = textOf(episode.id)
      if (id)
        describe(state.getVideoFromVideoId(id) ?? addOfferedEpisode(state, id, episode, season), episode)
    }
  },
  // An empty cover or banner leaves the present image, so one of the two can be set alone.
  setContentCoverData(state, { id, contentType, cover, banner }) {
    logChange('setContentCoverData', id)
    const content = state.getContent(id, contentType)
    if (content && cover) content.coverData = cover
    if (content && banner) content.bannerData = banner
  },
  // `image` is the name of the field to write. Unlike in `setContentCoverData`, an empty `data` is
  // written too and so clears the image.
  setImage(state, { content, image, data }) {
    const own = state.getContent(content.id, content.type)
    if (own) own[image] = data
  },

  setVideoExpired(state, id) {
    logChange('setVideoExpired', id)
    change(state, id, (video) => (video.expired = true))
  },
  setTicketExpired(state, id) {
    logChange('setTicketExpired', id)
    change(state, id, (video) => (video.ticketExpired = true))
  },
  // Works in both directions: a remainder of exactly 0 sets the flag, and any other result clears
  // it again, for instance after a renewal. Only videos whose flag differs are written to.
  checkTickets(state) {
    for (const video of state.videos) {
      const hasEnded = ticketRemaining(video) === 0
      if (video.ticketExpired !== hasEnded) video.ticketExpired = hasEnded
    }
  },
  initDownloadData(state, id) {
    logChange('initDownloadData', id)
    change(state, id, (video) => {
      video.initOfflineData()
      video.initPlaybackParameters()
      // `Object.assign` alone would accept any fields; the declared type makes the compiler report
      // a missing one. The quality is read from the video and written back, so this step leaves it
      // as it is.
      const terms: DownloadTerms = {
        playSessionId: '',
        downloadQuality: video.downloadQuality,
        downloadDate: 0,
      }
      Object.assign(video, terms)
    })
  },
  initOfflineData(state, id) {
    logChange('initOfflineData', id)
    change(state, id, (video) => video.initOfflineData())
  },
  initPlaybackParameters(state, id) {
    logChange('initPlaybackParameters', id)
    change(state, id, (video) => video.initPlaybackParameters())
  },
  setPlaySessionId(state, { id, playSessionId }) {
    logChange('setPlaySessionId', id)
    change(state, id, (video) => (video.playSessionId = playSessionId))
  },
  setDownloadDate(state, { id, date }) {
    logChange('setDownloadDate', id, date)
    change(state, id, (video) => (video.downloadDate = date))
  },
  setDownloadQuality(state, { id, quality }) {
    logChange('setDownloadQuality', id, quality)
    change(state, id, (video) => (video.downloadQuality = quality))
  },
  setRequestedQuality(state, { id, quality }) {
    change(state, id, (video) => (video.requestedQuality = quality))
  },
  setCategoryId(state, { id, category }) {
    logChange('setCategoryId', id, category)
    change(state, id, (video) => (video.categoryId = category))
  },
  // Only the two images are taken from the stored video, and they overwrite the present ones even
  // when they are empty.
  setOfflineVideoStored(state, { id, storedVideo }) {
    logChange('setOfflineVideoStored', id)
    change(state, id, (video) => {
      video.coverData = storedVideo.coverData
      video.bannerData = storedVideo.bannerData
    })
  },
  setResumeFlag(state, { id, resume }) {
    logChange('setResumeFlag', id)
    change(state, id, (video) => (video.resumeFlag = resume))
  },
  // A missing `chooseQuality` counts as `false`.
  setChooseQualityFlag(state, { id, chooseQuality }) {
    change(state, id, (video) => (video.chooseQualityFlag = chooseQuality === true))
  },

  // Inside the method the name `replaceDownload` means the imported function, because a method in
  // an object literal doesn't bind its own name. The same holds for `restoreKeptFilm`.
  replaceDownload(state, { id, earlier }) {
    logChange('replaceDownload', id, earlier)
    change(state, id, (video) => replaceDownload(video, earlier))
  },
  restoreKeptFilm(state, id) {
    logChange('restoreKeptFilm', id)
    change(state, id, restoreKeptFilm)
  },
  // Only marks the kept film as removed; the entry itself stays on the video. Without a kept film
  // nothing happens.
  giveUpKeptFilm(state, id) {
    logChange('giveUpKeptFilm', id)
    change(state, id, ({ keptFilm }) => keptFilm && (keptFilm.status = OfflineStatus.Removed))
  },
  forgetKeptPlaySession(state, id) {
    logChange('forgetKeptPlaySession', id)
    change(state, id, ({ keptFilm }) => keptFilm && (keptFilm.playSessionId = ''))
  },
  // `id` names the video, `downloadId` one of the earlier downloads in its `replaced` list. An
  // unknown `downloadId` leaves the entries as they are.
  forgetReplaced(state, { id, downloadId }) {
    logChange('forgetReplaced', id, downloadId)
    change(state, id, ({ offline }) => {
      offline.replaced = offline.replaced.filter((each) => each.id !== downloadId)
    })
  },
  setOfflineDigitalCopy(state, { id, isDigitalCopy }) {
    logChange('setOfflineDigitalCopy', id)
    change(state, id, ({ offline }) => (offline.isDigitalCopy = isDigitalCopy))
  },
  // The first session counts: if `offline.id` is empty, `s1` is stored, and a later `s2` is
  // ignored until the `id` is emptied. The log shows the given value even then.
  setOfflineSessionId(state, { id, sessionId }) {
    logChange('setOfflineSessionId', id, sessionId)
    change(state, id, ({ offline }) => (offline.id ||= sessionId))
  },
  // `mergeVideos` reads this status: while it is `Creating`, `Created` or `Started`, no other
  // order can take over the download.
  setOfflineStatus(state, { id, status }) {
    logChange('setOfflineStatus', id, status)
    change(state, id, ({ offline }) => (offline.status = status))
  },
  setBackupStatus(state, { id, status }) {
    logChange('setBackupStatus', id, status)
    change(state, id, ({ offline }) => (offline.backupStatus = status))
  },
  // `videos` holds ids, and those that the state doesn't know are skipped.
  setVideosBackupStatus(state, { videos, status }) {
    for (const id of videos) change(state, id, ({ offline }) => (offline.backupStatus = status))
  },
  // Fields that `progress` lacks keep their value, but one that is present as `undefined`
  // overwrites, unlike in `applyInfo`.
  setOfflineProgress(state, { id, progress }) {
    change(state, id, ({ offline }) => Object.assign(offline, progress))
  },
  // Session and end are written together, since the date belongs to this licence.
  setLicenseData(state, { id, sessionId, expirationDate }) {
    logChange('setLicenseData', id, expirationDate)
    change(state, id, ({ offline }) => {
      offline.licenseSessionId = sessionId
      offline.licenseExpirationDate = expirationDate
    })
  },
  // Keeps `licenseSessionId` and sets the date to 0. That differs from the -1 that `mergeVideos`
  // writes when a new rental still has to get its licence.
  setLicenceEnded(state, id) {
    logChange('setLicenceEnded', id)
    change(state, id, ({ offline }) => (offline.licenseExpirationDate = 0))
  },
  setManifestInfo(state, { id, manifestUrl }) {
    logChange('setManifestInfo', id)
    change(state, id, ({ offline }) => (offline.manifestUrl = manifestUrl))
  },
  setMediaId(state, { id, mediaId }) {
    logChange('setMediaId', id, mediaId)
    change(state, id, ({ offline }) => (offline.mediaId = mediaId))
  },

  setPlaybackDuration(state, { id, duration }) {
    change(state, id, ({ playParameters }) => (playParameters.playbackDuration = duration))
  },
  setCurrentPlaybackPosition(state, { id, position }) {
    change(state, id, ({ playParameters }) => (playParameters.currentPlaybackPosition = position))
  },
  // In spite of its name, the field in `playParameters` holds a `DisplayMode`, so the flag is
  // translated first.
  setNormalDisplayMode(state, { id, normalDisplayMode }) {
    const mode = normalDisplayMode ? DisplayMode.Normal : DisplayMode.Stretched
    change(state, id, ({ playParameters }) => (playParameters.normalDisplayMode = mode))
  },
  setSubtitlesIndex: setPlayParameters,
  setSubtitlesFontColor: setPlayParameters,
  setSubtitlesFontName: setPlayParameters,
  setSubtitlesFontSize: setPlayParameters,
  setSubtitlesBackgroundColor: setPlayParameters,
  setAudioSettings: setPlayParameters,
  // While this is `true`, `mergeVideos` lets the video keep its `id`.
  setIsPlaying(state, { id, isPlaying }) {
    logChange('setIsPlaying', id)
    change(state, id, ({ playParameters }) => (playParameters.isPlaying = isPlaying))
  },
  setHasBeenPlayed(state, { id, hasBeenPlayed }) {
    logChange('setHasBeenPlayed', id)
    change(state, id, ({ playParameters }) => (playParameters.hasBeenPlayed = hasBeenPlayed))
  },
}

/** For payloads whose fields are those of `playParameters`. */
function setPlayParameters(state: ContentStore, { id, ...values }: { id: string }): void {
  // `id` is split off so that it doesn't end up in `playParameters`; whatever else the payload has
  // is written under its own name.
  change(state, id, ({ playParameters }) => Object.assign(playParameters, values))
}

/** Callers may hold a content from before the last refresh. */
function ownObject(state: ContentStore, content: DetailedContent): DetailedContent | undefined {
  // The class decides where to look, so a plain object with the fields of a season would be
  // searched among the videos.
  if (content instanceof Season) return state.getSeasonFromId(content.id)
  if (content instanceof Pack) return state.getPackFromId(content.id)
  return state.getVideoFromId(content.id)
}

/** An episode without a ticket: the season lists it, so that the user sees what he does not have. */
function addOfferedEpisode(state: ContentStore, id: string, { title }: ArticleItem, season?: Season): Video {
  // With no order to name it, the episode's number serves as both `id` and `videoId`. The next
  // call then finds it by `videoId` and adds no second one.
  const video = new Video(id, textOf(title), undefined, undefined, id)
  video.videoType = VideoType.Episode
  if (season) {
    video.parentId = season.id
    season.addVideo(video)
  }
  state.addVideo(video)
  // The caller goes on to write to the result, so it gets the video that the state returns, and
  // the new object only if the lookup finds nothing.
  return state.getVideoFromVideoId(id) ?? video
}

/**
 * An episode without season details gets the number 0.
 */
function describe(video: Video, episode: ArticleItem): void {
  video.episodeNumber = episode.seasonInfo?.episodeNumber ?? 0
  // The images stay those that came with the episode's order.
  applyInfo(video, { ...toContentInfo(episode), coverUrl: undefined, bannerUrl: undefined })
}

/** A field without a value would wipe out what the title already has, its cover for one. */
function applyInfo(content: DetailedContent, info: object): void {
  // Only `undefined` is left out; `null`, 0, `false` and empty texts are written. From `{ title:
  // 'A', coverUrl: undefined }` just the title is taken, which is how `describe` keeps the images.
  const known = Object.entries(info).filter(([, value]) => value !== undefined)
  Object.assign(content, Object.fromEntries(known))
}
