/*
 * Checks the getters and mutations of the titles' state without a store: the tests fill a
 * `ContentStore` through its own methods, hand it to a getter or mutation as a plain function, and
 * compare ids or fields. A getter that builds on another one gets that one's result in its second
 * argument, which `read` works out first. `state` is shared by the tests and replaced before each,
 * so that none depends on what another has put in.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { CommercializationUsage, DisplayMode, OfflineStatus, VideoType } from '@/constants'
import { User } from '@/renderer/model/authentication/User'
import { ContentStore } from '@/renderer/model/contents/ContentStore'
import { Season } from '@/renderer/model/contents/Season'
import { Video } from '@/renderer/model/contents/Video'
import { getters } from './getters'
import { mutations } from './mutations'

// Imports are evaluated before this line, so the stub serves code that reads `window` when it is
// called, not modules that read it while they load.
vi.stubGlobal('window', {})

/**
 * Her household 'H1' is the one that `video` gives by default; a title of 'H2' is therefore not
 * hers.
 */
const ana = Object.assign(new User('Ana', 'ana@example.org', 'H1', 'PC'), { inAllowedCountry: true })
let state: ContentStore

/** A title that Ana has bought. */
function video(id: string, fields: Partial<Omit<Video, 'offline'>> & { status?: OfflineStatus } = {}): Video {
  // The status belongs to `offline`; left in `own`, it would become a stray field of the video
  // itself.
  const { status, ...own } = fields
  const made = new Video(id, id, undefined, undefined, `video-${id}`)
  if (status) made.offline.status = status
  // `own` comes last, so that a field given as undefined also wins: `{ ticketId: undefined }`
  // takes the default ticket away.
  return Object.assign(made, {
    ticketId: `ticket-${id}`,
    householdId: 'H1',
    videoType: VideoType.Movie,
    commercializationUsage: CommercializationUsage.Sell,
    ...own,
  })
}

const ids = (contents: { id: string }[]) => contents.map(({ id }) => id)
const read = (name: 'getQueuedVideos' | 'getPausableVideos' | 'getOfflineVideos') => {
  // Only this one result is supplied to the getter under test; a getter that reads a further one
  // would find undefined.
  const getOfflineVideos = getters.getOfflineVideos(state, {} as never)
  return ids(getters[name](state, { getOfflineVideos } as never))
}

beforeEach(() => {
  state = new ContentStore()
})

test('the user sees the titles that he holds and may still watch, and only with access to the platform', () => {
  state.setVideos([
    video('film'),
    video('ended', { ticketExpired: true }),
    video('of others', { householdId: 'H2' }),
    video('offered', { ticketId: undefined }),
  ])
  const all = getters.getAllVideos(state, {} as never)
  expect(ids(all(ana, false))).toEqual(['film'])
  expect(all(ana, true)).toEqual([])
  expect(all(Object.assign(new User('Bo', '', 'H1', 'PC'), { inAllowedCountry: false }), false)).toEqual([])
})

test('a season stands for its episodes; an episode of an unknown season stays', () => {
  const episode = { videoType: VideoType.Episode, parentId: 's1' }
  state.setSeasons([new Season('s1', 'Season 1')])
  state.setVideos([video('e1', episode), video('film'), video('e2', episode)])
  state.addVideo(video('lost', { ...episode, parentId: 'unknown' }))
  // 'e1' and 'e2' give way to one 's1', which stands after the single titles; 'lost' has no season
  // in the state to stand for it.
  expect(ids(getters.getAllContents(state, {} as never)(ana, false))).toEqual(['film', 'lost', 's1'])
})

test('the oldest request comes first, and of one request what lacks least', () => {
  const waiting = (id: string, downloadDate: number, progress: number) => {
    const made = video(id, { downloadDate, status: OfflineStatus.Queued })
    made.offline.downloadProgress = progress
    return made
  }
  // A shared `downloadDate` marks one request: 100 comes before 200, and of the two at 100 the one
  // with progress 80 comes before the one with 50.
  state.setVideos([waiting('late', 200, 10), waiting('half', 100, 50), waiting('most', 100, 80)])
  state.addVideo(video('running', { status: OfflineStatus.Started }))
  expect(read('getQueuedVideos')).toEqual(['most', 'half', 'late'])
  // Pausing runs the other way: the running download first, then the queue from its end.
  expect(read('getPausableVideos')).toEqual(['running', 'late', 'half', 'most'])
})

test('a failed download, and one whose removal has not ended, is still on this machine', () => {
  state.setVideos([
    video('failed', { status: OfflineStatus.Error }),
    video('removed', { status: OfflineStatus.Removed }),
    video('removing', { status: OfflineStatus.Removed }),
    video('never'),
  ])
  // Both titles have the status Removed; the id that is still set is what keeps 'removing' in the
  // list.
  state.getVideoFromId('removing')!.offline.id = 'd1'
  expect(read('getOfflineVideos')).toEqual(['failed', 'removing'])
})

test('a download keeps its first id until its data are reset', () => {
  state.setVideos([video('film', { resumeFlag: true, downloadDate: 5 })])
  const film = state.getVideoFromId('film')!
  mutations.setOfflineSessionId(state, { id: 'film', sessionId: 'd1' })
  mutations.setOfflineSessionId(state, { id: 'film', sessionId: 'd2' })
  mutations.setNormalDisplayMode(state, { id: 'film', normalDisplayMode: false })
  expect([film.offline.id, film.playParameters.normalDisplayMode]).toEqual(['d1', DisplayMode.Stretched])

  // The resume flag outlives the reset, while id and date do not.
  mutations.initDownloadData(state, 'film')
  expect([film.offline.id, film.downloadDate, film.resumeFlag]).toEqual(['', 0, true])
  mutations.initDownloadData(state, 'unknown')
})

test('a season lists the episodes that the user does not have, once', () => {
  state.setSeasons([new Season('s1')])
  const episodes = [{ id: 'v9', title: 'Nine', synopsis: 'Late', seasonInfo: { episodeNumber: 9 } }]
  const content = state.getSeasonFromId('s1')!
  mutations.setEpisodesMetadata(state, { content, episodes })
  mutations.setEpisodesMetadata(state, { content, episodes })
  expect(state.videos).toHaveLength(1)
  expect(state.getVideosFromSeason('s1')[0]).toMatchObject({
    ...{ id: 'v9', title: 'Nine', parentId: 's1', episodeNumber: 9, synopsis: 'Late', isOrdered: false },
  })
})

test('metadata without a value leave what the title has', () => {
  state.setVideos([video('film', { coverUrl: 'cover.jpg' })])
  const content = state.getVideoFromId('film')!
  mutations.setDetailedInfo(state, { content, info: { synopsis: 'A film', coverUrl: undefined } })
  expect(content).toMatchObject({ synopsis: 'A film', coverUrl: 'cover.jpg' })
})
