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

/** The titles whose stored records the last merge has made outdated. */
export interface Outdated {
  videos: RecordChange[]
  categories: Category[]
  seasons: Season[]
  series: Serie[]
  packs: Pack[]
}

/**
 * Writes one record after the other, since each loads its images. What fails, or is interrupted by a sign-out, is still
 * outdated at the next fetch, which tries again.
 */
export async function updateRecords(context: Context<'Contents'>, outdated: Outdated): Promise<void> {
  const inTurn = async (steps: (() => Promise<unknown>)[]) => {
    for (const step of steps) await inSession(context, step())
  }
  try {
    const replacements = outdated.videos.filter(({ replaced }) => replaced)
    const others = outdated.videos.filter(({ replaced }) => !replaced)
    const service = DownloadService.getInstance()
    // First of all: otherwise a killed application could leave a film stored under both ids.
    await Promise.all(replacements.map((change) => updateVideo(context, change)))
    const rentedAgain = replacements.map(({ video }) => video).filter(isRented)
    await inTurn(rentedAgain.map((video) => () => renewRental(context, video)))
    await inTurn(others.map((change) => () => updateVideo(context, change)))
    const kept = context.state.filterVideos(({ hasRecord, lent }) => hasRecord && !lent)
    const bare = await inSession(context, service.withoutImages(kept))
    await inTurn(bare.map((video) => () => updateVideo(context, { video, reloadImages: true })))
    await inTurn(
      outdated.categories.map((each, place) => () => CategoryService.getInstance().save(each, place)),
    )
    await inTurn(await collectionSteps(context, outdated))
    const undescribed = context.state.filterVideos(
      ({ hasRecord, lent, hasDetailedInfo }) => hasRecord && !lent && !hasDetailedInfo,
    )
    await inTurn(undescribed.map((video) => () => describe(context, video)))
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

/** The platform did not describe the video when its download began. */
async function describe(context: Context<'Contents'>, video: Video): Promise<void> {
  await context.dispatch('getContentMetadata', { content: video })
  await updateVideo(context, { video, reloadImages: false })
}

/** A film that was rented again needs a licence of the new order. If this fails, the player asks for one. */
async function renewRental({ dispatch }: Context<'Contents'>, video: Video): Promise<void> {
  if (!video.offline.id) return
  try {
    await dispatch('renewLicense', { video })
    await ExpirationService.getInstance().checkLicenceExpiration([video], false)
  } catch (error) {
    log.error(`The licence of ${video.id} is that of the last rental: `, error)
  }
}

/** Updates the collections that are stored already, and adds those that downloaded videos lack. */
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
