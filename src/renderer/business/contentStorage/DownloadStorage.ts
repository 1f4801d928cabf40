import { OfflineStatus } from '@/constants'
import type { Video } from '@/renderer/model/contents/Video'
import { storeWithImages } from './images'
import { RecordStore } from './RecordStore'
import { recordOfVideo, videoRecords, type VideoRecord } from './video-record'

/**
 * The videos that are on this machine, or on their way. A record is written whole, from what the video is when the
 * operation is called.
 */
export class DownloadStorage {
  private readonly records = new RecordStore('downloadStore', videoRecords)

  /** Resolves with the record once its images are there, too. */
  saveOfflineVideo(video: Video): Promise<VideoRecord> {
    return storeWithImages(this.records, video.id, recordOfVideo(video))
  }

  /** For a video that has come under another `id`. */
  async replaceOfflineVideo(video: Video, newVideo: Video): Promise<VideoRecord> {
    if (video.id !== newVideo.id) {
      await this.records.replace(video.id, newVideo.id, recordOfVideo(newVideo))
    }
    return this.saveOfflineVideo(newVideo)
  }

  updateOfflineVideo(video: Video, reloadImages = false): Promise<VideoRecord> {
    return reloadImages ? this.saveOfflineVideo(video) : this.records.set(video.id, recordOfVideo(video))
  }

  updateOfflineVideoDownloadInfo(video: Video): Promise<VideoRecord> {
    return this.updateOfflineVideo(video)
  }

  updateOfflineVideoPlayParameters(video: Video): Promise<VideoRecord> {
    return this.updateOfflineVideo(video)
  }

  removeOfflineVideo({ id }: Video): Promise<void> {
    return this.records.remove(id)
  }

  async getVideos(criteria: (video: VideoRecord) => boolean): Promise<VideoRecord[]> {
    return (await this.records.getAll()).filter(criteria)
  }

  /** Of every household, whatever their state. */
  getAllDownloadedVideos(): Promise<VideoRecord[]> {
    return this.records.getAll()
  }

  getDownloadedVideos(householdId: string): Promise<VideoRecord[]> {
    return this.getVideos((video) => video.householdId === householdId)
  }

  /** Of every household: whoever signs in on this machine may watch them. */
  getDigitalCopies(): Promise<VideoRecord[]> {
    return this.getVideos(({ offline }) => offline?.isDigitalCopy === true && !keepsOrdinaryFilm(offline))
  }
}

/** The copy is still to come in place of a film that only its household may watch. */
function keepsOrdinaryFilm({ status, replaced = [] }: NonNullable<VideoRecord['offline']>): boolean {
  const isFilm = (earlier: (typeof replaced)[number]) => earlier.status === OfflineStatus.Finished
  return status !== OfflineStatus.Finished && replaced.some((each) => isFilm(each) && !each.isDigitalCopy)
}
