import { List } from '@/renderer/utils/List'
import { Content } from './Content'
import type { Video } from './Video'

/**
 * A title made of videos. It lists the platform's `videoId`s, so that every ticket for a member belongs to it; the
 * content store finds the videos.
 */
export class VideoCollection extends Content {
  videoList = new List<string>()

  get videos(): string[] {
    return this.videoList.items
  }

  get videoCount(): number {
    return this.videoList.size
  }

  addVideo(video: Video): void {
    this.videoList.add(video.videoId)
  }

  /** Unlike `addVideo` it leaves out what is listed already. */
  addVideoId(videoId: string): void {
    if (!this.videos.includes(videoId)) this.videoList.add(videoId)
  }

  contains(video: Video): boolean {
    return this.videos.includes(video.videoId)
  }
}
