import { watch } from 'vue'
import type { ChosenQuality } from '@/renderer/components/Modals/QualityChoiceModal.vue'
import type { Video } from '@/renderer/model/contents/Video'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'
import type { RootDialogs } from './dialogs'

/** Every download passes here: its videos wait, marked, until the user has chosen their quality. */
export class QualityChoice {
  /** Ids of the videos in question: a refresh replaces the videos, and their marks go with them. */
  private readonly asked = new Set<string>()

  constructor(
    private readonly store: WindowStore,
    private readonly dialogs: RootDialogs,
  ) {}

  async onChooseQuality(videos: Video[]): Promise<void> {
    log.debug('choose quality for video', titles(videos))
    this.dialogs.displayQualityChoiceModal = true
    for (const { id } of videos) this.asked.add(id)
    await this.store.dispatch('Contents/chooseQualityFor', { videos })
  }

  async onQualityValidate({ videos, quality, replace }: ChosenQuality): Promise<void> {
    // The videos are back in a moment.
    if (this.asked.size && this.store.getters['Contents/isFetching']) return
    this.hide()
    if (videos.length === 0) return
    const wanted = replace ? await this.remove([...videos]) : [...videos]
    if (wanted.length === 0) return
    await this.store.dispatch('Contents/downloadQuality', { videos: wanted, quality })
    log.debug('onQualityValidate', titles(wanted), quality, replace)
  }

  async onQualityClose(): Promise<void> {
    log.debug('onQualityClose, reset choosen quality for videos')
    this.hide()
    await this.store.dispatch('Contents/resetChoosingQuality')
  }

  /** The question outlives a refresh of the library that still has its videos, but not the user's session. */
  followLibrary(): Unsubscribe {
    const { getters } = this.store
    return watch([() => getters['Contents/isFetching'], () => getters['Authentication/currentUser']], () => {
      if (!this.asked.size || getters['Contents/isFetching']) return
      const user = getters['Authentication/currentUser']
      const videos = [...this.asked].flatMap((id) => getters['Contents/getVideoFromId'](id) ?? [])
      if (!user || videos.length === 0) return this.onQualityClose()
      return this.store.dispatch('Contents/chooseQualityFor', { videos })
    })
  }

  private hide(): void {
    this.dialogs.displayQualityChoiceModal = false
    this.asked.clear()
  }

  /** Gives the videos that are gone from this machine and can be downloaded anew; a digital copy is to stay one. */
  private async remove(videos: Video[]): Promise<Video[]> {
    const copies = new Set(videos.filter(({ isDigitalCopy }) => isDigitalCopy).map(({ id }) => id))
    try {
      // The download that follows would be refused, and the films be lost.
      const { 'Authentication/currentUser': user, 'Authentication/offline': offline } = this.store.getters
      if (!user || offline) throw new Error('Nothing can be downloaded now')
      await this.store.dispatch('Contents/removeVideos', { videos })
    } catch (error) {
      log.error('Not all videos are replaced: ', error)
    }
    return videos.flatMap(({ id }) => {
      const video = this.store.getters['Contents/getVideoFromId'](id)
      if (!video || video.isOffline) {
        // The next choice is not about it.
        this.store.commit('Contents/setChooseQualityFlag', { id, chooseQuality: false })
        return []
      }
      if (copies.has(id)) this.store.commit('Contents/setOfflineDigitalCopy', { id, isDigitalCopy: true })
      return video
    })
  }
}

const titles = (videos: Video[]) => videos.map(({ title }) => title).join(', ')
