/**
 * The videos and seasons that the user wants to save. Holds their ids, not the objects, which every refresh of the
 * library replaces.
 */
import { computed, inject, type InjectionKey, provide, reactive, ref } from 'vue'
import { Season } from '@/renderer/model/contents/Season'
import { Video } from '@/renderer/model/contents/Video'
import { canBeSaved } from '@/renderer/store/contents/backup-rules'
import type { WindowStore } from '@/renderer/store/tables'
import { useStore } from '@/renderer/store/use-store'

function createBackupSelection({ getters, commit }: WindowStore) {
  const videoIds = reactive(new Set<string>())
  const seasonIds = reactive(new Set<string>())
  /** Only `selectAll` changes it. */
  const isAllSelected = ref(false)

  const selectedVideos = computed(() =>
    [...videoIds].flatMap((id) => getters['Contents/getVideoFromId'](id) ?? []),
  )
  const selectedSeasons = computed(() =>
    [...seasonIds].flatMap((id) => getters['Contents/getSeasonFromId'](id) ?? []),
  )

  /** The user's titles, with seasons in place of their episodes. */
  const contents = computed(() => {
    const user = getters['Authentication/currentUser']
    return getters['Contents/getAllContents'](user, false, getters['Parameters/getSortType'])
  })
  const films = computed(() =>
    contents.value.filter((content) => content instanceof Video).filter(({ isPurchased }) => isPurchased),
  )
  const seasons = computed(() =>
    contents.value
      .filter((content) => content instanceof Season)
      .filter((season) => episodesOf(season).some(({ isPurchased }) => isPurchased)),
  )

  function episodesOf({ id }: Season): Video[] {
    return getters['Contents/getOrderedEpisodesFromSeason'](id)
  }

  /** "Saison 1" alone would not name the series. */
  function titleOf({ id, title }: Season): string {
    const serie = getters['Contents/getSerieForSeason'](id)?.title ?? ''
    return title.includes(serie) ? title : `${serie} - ${title}`
  }

  /** Episodes that a click on their season adds. */
  function remainingOf(season: Season): Video[] {
    return episodesOf(season).filter((episode) => canBeSaved(episode) && !videoIds.has(episode.id))
  }

  function isSelected({ id, isBackuped }: Video): boolean {
    return isBackuped || videoIds.has(id)
  }

  /** 'mixed' as long as a click adds episodes. */
  function isSeasonSelected(season: Season): boolean | 'mixed' {
    if (!episodesOf(season).some(isSelected)) return false
    return remainingOf(season).length === 0 || 'mixed'
  }

  function isSeasonDownloaded(season: Season): boolean {
    return episodesOf(season).every((episode) => isDownloaded(episode) || !canBeSaved(episode))
  }

  function selectMovie(film: Video): void {
    if (canBeSaved(film)) videoIds.add(film.id)
  }

  function unselectMovie({ id }: Video): void {
    videoIds.delete(id)
  }

  function selectSeason(season: Season): void {
    for (const { id } of remainingOf(season)) videoIds.add(id)
    seasonIds.add(season.id)
  }

  function unselectSeason(season: Season): void {
    episodesOf(season).forEach(unselectMovie)
    seasonIds.delete(season.id)
  }

  function selectAll(): void {
    if (isAllSelected.value) {
      removeAllSelectedVideos()
    } else {
      films.value.forEach(selectMovie)
      seasons.value.filter((season) => remainingOf(season).length > 0).forEach(selectSeason)
    }
    isAllSelected.value = !isAllSelected.value
  }

  function removeAllSelectedVideos(): void {
    forgetMarks()
    videoIds.clear()
    seasonIds.clear()
  }

  /** Removes the marks of `chooseQualityFor`, which would otherwise outlast the wizard. */
  function forgetMarks(): void {
    for (const id of videoIds) commit('Contents/setChooseQualityFlag', { id, chooseQuality: false })
  }

  return reactive({
    selectedVideos,
    selectedSeasons,
    isAllSelected,
    films,
    seasons,
    episodesOf,
    titleOf,
    isSelected,
    isSeasonSelected,
    isSeasonDownloaded,
    selectMovie,
    unselectMovie,
    selectSeason,
    unselectSeason,
    selectAll,
    removeAllSelectedVideos,
    forgetMarks,
  })
}

/** Already kept for good: by a backup, or downloaded as a digital copy. */
export function isDownloaded({ isBackuped, isDigitalCopy }: Video): boolean {
  return isBackuped || isDigitalCopy
}

export type BackupSelection = ReturnType<typeof createBackupSelection>

const key: InjectionKey<BackupSelection> = Symbol('backup selection')

/** Called by the wizard; its steps get the same selection from `useBackupSelection`. */
export function provideBackupSelection(): BackupSelection {
  const selection = createBackupSelection(useStore())
  provide(key, selection)
  return selection
}

export function useBackupSelection(): BackupSelection {
  const selection = inject(key)
  if (!selection) throw new Error('A step of the backup stands in its wizard')
  return selection
}
