import type { Content } from '@/renderer/model/contents/Content'
import type { Video } from '@/renderer/model/contents/Video'
import { List } from '@/renderer/utils/List'

/** The videos whose download the user asked for or resumed in this run. */
export class HistoryStore {
  downloadList = new List<Video>()

  get downloads(): Video[] {
    return this.downloadList.items
  }
  set downloads(downloads: Video[]) {
    this.downloadList.items = downloads
  }

  findDownload(content: Content | undefined): Video | undefined {
    return content && this.downloadList.find(({ id }) => id === content.id)
  }

  /** Each video once. */
  addDownload(video: Video): void {
    if (!this.findDownload(video)) this.downloadList.add(video)
  }

  clearDownloads(): void {
    this.downloads = []
  }
}
