import type { Image, Images } from '@/renderer/model/contents/Content'
import type { Video } from '@/renderer/model/contents/Video'
import { storeWithImages } from './images'
import { RecordStore } from './RecordStore'
import { lentVideo, recordOfVideo, videoRecords, withoutFilm, type VideoRecord } from './video-record'

/**
 * Stores the videos that are downloaded or wait for their download. A record is written whole, from what the video is
 * when the operation is called. Of a `lent` video only `playParameters` are written: the record is another household's.
 */
export class DownloadStorage {
  private readonly records = new RecordStore('downloadStore', videoRecords)

  /** Writes the record at once, and resolves when its images are stored, too. */
  saveOfflineVideo(video: Video): Promise<VideoRecord & Images> {
    return storeWithImages(this.records, video.id, recordOfVideo(video))
  }

  /** Moves the record of `video` to the `id` of `newVideo`. */
  async replaceOfflineVideo(video: Video, newVideo: Video): Promise<VideoRecord & Images> {
    if (video.id !== newVideo.id) {
      await this.records.replace(video.id, newVideo.id, recordOfVideo(newVideo))
    }
    return this.saveOfflineVideo(newVideo)
  }

  async updateOfflineVideo(video: Video, reloadImages = false): Promise<VideoRecord & Images> {
    const record = recordOfVideo(video)
    if (!video.lent) return reloadImages ? this.saveOfflineVideo(video) : this.records.set(video.id, record)
    const { playParameters } = record
    await this.records.change(video.id, (stored) => stored && { ...stored, playParameters })
    return record
  }

  updateOfflineVideoDownloadInfo(video: Video): Promise<VideoRecord> {
    return this.updateOfflineVideo(video)
  }

  updateOfflineVideoPlayParameters(video: Video): Promise<VideoRecord> {
    return this.updateOfflineVideo(video)
  }

  async removeOfflineVideo({ id, lent, offline }: Video): Promise<void> {
    if (lent !== 'meanwhile') return this.records.remove(id)
    await this.records.change(id, (stored) => stored && withoutFilm(stored, offline.id))
  }

  getImage(id: string, image: Image): Promise<string> {
    return this.records.getImage(id, image)
  }

  /** The videos that have an image's address, but not the stored image. */
  async withoutImages(videos: Video[]): Promise<Video[]> {
    const [covers, banners] = await Promise.all([
      this.records.getKeysWith('coverData'),
      this.records.getKeysWith('bannerData'),
    ])
    return videos.filter(
      ({ id, coverUrl, bannerUrl }) => (coverUrl && !covers.has(id)) || (bannerUrl && !banners.has(id)),
    )
  }

  async getVideos(criteria: (video: VideoRecord) => boolean): Promise<VideoRecord[]> {
    return (await this.records.getAll()).filter(criteria)
  }

  /** The engine's ids of all recorded downloads. Nothing while a record is unreadable: it may name a further one. */
  async getDownloadIds(): Promise<Set<string> | undefined> {
    const [records, keys] = await Promise.all([this.records.getAll(), this.records.getKeys()])
    if (records.length < keys.length || records.some(({ offline }) => !offline)) return undefined
    return new Set(
      records.flatMap(({ offline }) => [offline, ...(offline?.replaced ?? [])]).map((each) => each?.id ?? ''),
    )
  }

  /** The records of every household, in whatever state the downloads are. */
  getAllDownloadedVideos(): Promise<VideoRecord[]> {
    return this.records.getAll()
  }

  getDownloadedVideos(householdId: string): Promise<VideoRecord[]> {
    return this.getVideos((video) => video.householdId === householdId)
  }

  /** The digital copies of every household: whoever signs in on this machine may watch them. */
  async getDigitalCopies(): Promise<Video[]> {
    return (await this.records.getAll()).flatMap((record) => lentVideo(record) ?? [])
  }
}
