/** Stores the pack, or the season and series, of a downloaded video: without a network it is shown in them. */
import type { CollectionService } from '@/renderer/business/contentStorage/CollectionService'
import { PackService } from '@/renderer/business/contentStorage/PackService'
import { SeasonService } from '@/renderer/business/contentStorage/SeasonService'
import { SerieService } from '@/renderer/business/contentStorage/SerieService'
import type { Pack } from '@/renderer/model/contents/Pack'
import type { Season } from '@/renderer/model/contents/Season'
import type { Serie } from '@/renderer/model/contents/Serie'
import { log } from '@/renderer/utils/log'
import type { ActionsOf, Context } from '../../tables'
import type { CollectionActions } from '../members'

/**
 * Shared instances, taken when the module loads: whoever imports these works on the same stores as
 * the actions below.
 */
export const collectionStores = {
  seasons: SeasonService.getInstance(),
  series: SerieService.getInstance(),
  packs: PackService.getInstance(),
}
const { seasons, series, packs } = collectionStores

/** Stores a collection with its current images, and puts these into the state. */
export async function keepCollection<Kind extends Season | Serie | Pack>(
  { commit }: Pick<Context<'Contents'>, 'commit'>,
  service: CollectionService<Kind>,
  collection: Kind,
): Promise<void> {
  const { coverData, bannerData } = await service.save(collection)
  const { id, type } = collection
  // The images go into the state only after the save has succeeded; a failed one leaves the state
  // untouched.
  commit('setContentCoverData', { id, contentType: type, cover: coverData, banner: bannerData })
}

/** The services do not remove what a downloaded video still needs. */
export const collectionActions: ActionsOf<'Contents', keyof CollectionActions> = {
  downloadPackData: (context, { pack, keepExisting }) =>
    attempt('downloadPackData', 'Cannot save pack ', pack, async (pack) => {
      // A stored pack counts only when it has its details; one stored without them is fetched and
      // saved again.
      if (keepExisting && (await packs.get(pack.id))?.hasDetailedInfo) return
      await context.dispatch('getContentMetadata', { content: pack })
      // Read again after the wait, in which the state's object can have been replaced; the
      // argument serves when the state has no pack of this id.
      await keepCollection(context, packs, context.getters.getPackFromId(pack.id) ?? pack)
    }),
  removePackData: (_, { pack }) =>
    attempt('removePackData', 'Cannot emove pack ', pack, (pack) => packs.remove(pack)),

  downloadSeasonData: (context, { season }) =>
    attempt('downloadSeasonData', 'Cannot save season ', season, async (season) => {
      // The series goes first, when there is one: if its save fails, the season is not stored
      // either.
      const serie = context.getters.getSerieForSeason(season.id)
      if (serie) await keepCollection(context, series, serie)
      await context.dispatch('getContentMetadata', { content: season })
      await keepCollection(context, seasons, context.getters.getSeasonFromId(season.id) ?? season)
    }),
  removeSeasonData: ({ getters }, { season }) =>
    attempt('removeSeasonData', 'Cannot remove season ', season, async (season) => {
      // Looked up before the first wait, so that a change of the state during the removal does not
      // lose it.
      const serie = getters.getSerieForSeason(season.id)
      // One after the other: if the season's removal throws, the series stays.
      await seasons.remove(season)
      if (serie) await series.remove(serie)
    }),

  /** Also stores the seasons of which the user has ordered something. */
  downloadSerieData: (context, { serie, keepExisting }) =>
    attempt('downloadSerieData', 'Cannot save serie ', serie, async (serie) => {
      // Unlike for a pack, any stored record is enough here, and then the seasons are not looked
      // at either.
      if (keepExisting && (await series.get(serie.id))) return
      await keepCollection(context, series, serie)
      // In turn, not together: the first failure ends the loop, and the seasons stored before it
      // stay.
      for (const season of context.getters.getSeasonsFromSerie(serie.id)) {
        if (!season.orderedDate) continue
        await context.dispatch('getSeasonMetadata', { season })
        await keepCollection(context, seasons, context.getters.getSeasonFromId(season.id) ?? season)
      }
    }),
  removeSerieData: ({ getters }, { serie }) =>
    attempt('removeSerieData', 'Cannot remove serie ', serie, async (serie) => {
      for (const season of getters.getSeasonsFromSerie(serie.id)) await seasons.remove(season)
      await series.remove(serie)
    }),
}

/** Does nothing for a collection that the caller has not found. */
async function attempt<Kind extends { id: string }>(
  action: keyof CollectionActions,
  failure: string,
  collection: Kind | undefined,
  act: (collection: Kind) => Promise<void>,
): Promise<void> {
  if (!collection) return
  log.info(`[Contents][A] ${action}(${collection.id})`)
  try {
    await act(collection)
  } catch (error) {
    log.error(`[Contents][A] ${failure}`, error)
    // Thrown on, so that the caller's dispatch rejects; with the log alone, the caller would take
    // the action for done.
    throw error
  }
}
