/** The quality of each title that is to be saved, and whether the disk has room for all of them. */
import { computed, reactive, ref } from 'vue'
import { REQUESTED_QUALITY } from '@/constants'
import { DownloadService } from '@/renderer/business/download/DownloadService'
import { qualityCaps } from '@/renderer/business/download/representations'
import { RemoteService } from '@/renderer/business/remote/RemoteService'
import type { Content } from '@/renderer/model/contents/Content'
import type { Video } from '@/renderer/model/contents/Video'
import { isDownloadedAnew } from '@/renderer/store/contents/backup-rules'
import { useStore } from '@/renderer/store/use-store'
import { DiskService } from '@/renderer/utils/DiskService'
import { log } from '@/renderer/utils/log'
import { diskOf, sizeOf } from './estimate'
import { useBackupSelection } from './selection'

/** A film, or a season with its episodes. */
export interface Row {
  id: string
  title: string
  cover: string
  videos: Video[]
}

/** The quality that all missing videos of the row will have, or all its videos if none is missing. */
export function qualityOf({ videos }: Row): REQUESTED_QUALITY | undefined {
  const missing = videos.filter(isDownloadedAnew)
  const [first, ...others] = new Set(
    (missing.length ? missing : videos).map((video) => video.requestedQuality),
  )
  return others.length ? undefined : first
}

/** Existing files keep their quality. */
export function hasChoice({ videos }: Row): boolean {
  return videos.some(isDownloadedAnew)
}

export function useBackupQuality() {
  const { getters, dispatch } = useStore()
  const selection = useBackupSelection()
  const bitRates = qualityCaps(RemoteService.config?.DOWNLOAD)

  const onSameDisk = reactive(new Set<string>())
  /** `onSameDisk` is complete: before that the estimate would be wrong. */
  const isCounted = ref(false)
  /** Free bytes on the disk of the download folder; 0 as long as they are not known. */
  const availableSize = ref(0)
  const isSizeKnown = ref(false)

  const seasons = computed<Row[]>(() =>
    selection.selectedSeasons.map((season) => ({
      id: season.id,
      title: selection.titleOf(season),
      cover: coverOf(season),
      videos: selection.episodesOf(season),
    })),
  )
  const movies = computed<Row[]>(() => {
    const ofSeasons = new Set(seasons.value.flatMap(({ videos }) => videos.map(({ id }) => id)))
    return selection.selectedVideos
      .filter(({ id }) => !ofSeasons.has(id))
      .map((film) => ({ id: film.id, title: film.title, cover: coverOf(film), videos: [film] }))
  })
  const size = computed(() =>
    selection.selectedVideos.reduce(
      (sum, video) => sum + sizeOf(video, bitRates, onSameDisk.has(video.id)),
      0,
    ),
  )
  const isTooLarge = computed(() => availableSize.value < size.value)

  function choose(rows: readonly Row[], quality: REQUESTED_QUALITY): void {
    const videos = rows.flatMap((row) => row.videos).filter(isDownloadedAnew)
    void dispatch('Contents/setRequestedQuality', { videos, quality })
  }

  /** Every visit of the step starts from the `downloadQuality` of the videos, not from earlier choices. */
  async function open(): Promise<void> {
    for (const quality of Object.values(REQUESTED_QUALITY)) {
      const videos = selection.selectedVideos.filter((video) => video.downloadQuality === quality)
      void dispatch('Contents/setRequestedQuality', { videos, quality })
    }
    const { folder } = getters['Parameters/getGlobalParameters'].download
    await findSameDisk(folder)
    isCounted.value = true
    try {
      availableSize.value = (await DiskService.getInstance().usage(folder)).free
      isSizeKnown.value = true
    } catch (error) {
      log.warn('The free space is not known: ', error)
    }
  }

  async function findSameDisk(folder: string): Promise<void> {
    const disk = RemoteService.system && diskOf[RemoteService.system]
    if (!disk) return
    for (const video of selection.selectedVideos.filter((each) => !isDownloadedAnew(each))) {
      const own = await DownloadService.getInstance().getVideoFolder(video)
      if (own && disk(own) === disk(folder)) onSameDisk.add(video.id)
    }
  }

  /** Only videos that are downloaded anew take the chosen quality: existing files keep theirs. */
  function applyQualities(): void {
    for (const quality of Object.values(REQUESTED_QUALITY)) {
      const videos = selection.selectedVideos.filter(
        (video) => video.requestedQuality === quality && isDownloadedAnew(video),
      )
      void dispatch('Contents/setDownloadQuality', { videos, quality })
    }
  }

  return reactive({
    movies,
    seasons,
    size,
    availableSize,
    isSizeKnown,
    isCounted,
    isTooLarge,
    choose,
    open,
    applyQualities,
  })
}

function coverOf({ coverUrl, bannerUrl = '' }: Content): string {
  return coverUrl || bannerUrl
}
