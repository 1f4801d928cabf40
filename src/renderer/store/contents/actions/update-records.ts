/** Brings what is stored of the library up to what the platform lists, for the next time without a network. */
import { ExpirationService } from '@/renderer/business/content/ExpirationService'
import { isRented } from '@/renderer/business/content/renewal-rules'
import { CategoryService } from '@/renderer/business/contentStorage/CategoryService'
import type { CollectionService } from '@/renderer/business/contentStorage/CollectionService'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import type { Category } from '@/renderer/model/contents/Category'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import type { Video } from '@/renderer/model/contents/Video'
import { log } from '@/renderer/utils/log'
import { inSession } from '../../session-bound'
import { endsSession } from '../../session-errors'
import type { Context } from '../../tables'
import { missingCollections } from '../merge-collections'
import type { RecordChange } from '../merge-videos'
import { collectionStores, keepCollection } from './collections'
import { hasRecord } from './status'

/** What the last merge has changed of what can be stored. */
export interface Outdated {
  videos: RecordChange[]
  categories: Category[]
  seasons: Season[]
  series: Serie[]
  packs: Pack[]
}

/**
 * One after the other, since each brings its images. What fails, or was still to do when the user signed out, is as
 * outdated at the next fetch.
 */
export async function updateRecords(context: Context<'Contents'>, outdated: Outdated): Promise<void> {
  const inTurn = async (steps: (() => Promise<unknown>)[]) => {
    for (const step of steps) await inSession(context, step())
  }
  try {
    const replacements = outdated.videos.filter(({ replaced }) => replaced)
    const others = outdated.videos.filter(({ replaced }) => !replaced)
    const service = DownloadService.getInstance()
    // All before any other news of them is stored: after a kill a film would be there under both ids.
    await Promise.all(replacements.map((change) => updateVideo(context, change)))
    const rentedAgain = replacements.map(({ video }) => video).filter(isRented)
    await inTurn(rentedAgain.map((video) => () => renewRental(context, video)))
    await inTurn(others.map((change) => () => updateVideo(context, change)))
    const kept = context.state.filterVideos((video) => hasRecord(video) && !video.lent)
    const bare = await inSession(context, service.withoutImages(kept))
    await inTurn(bare.map((video) => () => updateVideo(context, { video, reloadImages: true })))
    await inTurn(
      outdated.categories.map((each, place) => () => CategoryService.getInstance().save(each, place)),
    )
    await inTurn(await collectionSteps(context, outdated))
  } catch (error) {
    if (endsSession(error)) return
    log.error('The stored library is not up to date: ', error)
  }
}

async function updateVideo(
  { state, commit }: Context<'Contents'>,
  { video: { id }, replaced, reloadImages }: RecordChange,
): Promise<void> {
  const video = state.getVideoFromId(id)
  if (!video?.isOffline) return
  const service = DownloadService.getInstance()
  const storedVideo = replaced
    ? await service.replaceOfflineVideo(replaced, video)
    : await service.updateOfflineVideo(video, reloadImages)
  if (reloadImages) commit('setOfflineVideoStored', { id, storedVideo })
}

/** What was rented again plays by a licence of the new order. Without one, the player asks for it. */
async function renewRental({ dispatch }: Context<'Contents'>, video: Video): Promise<void> {
  if (!video.offline.id) return
  try {
    await dispatch('renewLicense', { video })
    await ExpirationService.getInstance().checkLicenceExpiration([video], false)
  } catch (error) {
    log.error(`The licence of ${video.id} is that of the last rental: `, error)
  }
}

/** Those that are stored already are stored as they now are, and those that downloaded videos lack are added. */
async function collectionSteps(
  context: Context<'Contents'>,
  { seasons, series, packs }: Outdated,
): Promise<(() => Promise<unknown>)[]> {
  const { state, dispatch } = context
  const idsIn = async (store: { getIds(): Promise<string[]> }) => new Set(await store.getIds())
  const stored = {
    seasons: await idsIn(collectionStores.seasons),
    series: await idsIn(collectionStores.series),
    packs: await idsIn(collectionStores.packs),
  }
  const again = <Kind extends Season | Serie | Pack>(
    collections: Kind[],
    store: CollectionService<Kind>,
    ids: Set<string>,
  ) => collections.filter(({ id }) => ids.has(id)).map((each) => () => keepCollection(context, store, each))

  const downloaded = state.filterVideos((video) => video.isDownloaded)
  const missing = missingCollections(state, downloaded, stored)
  return [
    ...again(seasons, collectionStores.seasons, stored.seasons),
    ...again(series, collectionStores.series, stored.series),
    ...again(packs, collectionStores.packs, stored.packs),
    ...missing.series.map((serie) => () => dispatch('downloadSerieData', { serie })),
    ...missing.seasons.map((season) => () => dispatch('downloadSeasonData', { season })),
    ...missing.packs.map((pack) => () => dispatch('downloadPackData', { pack })),
  ]
}
