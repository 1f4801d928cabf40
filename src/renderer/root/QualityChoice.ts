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
    const { 'Authentication/currentUser': user, 'Authentication/offline': isOffline } = this.store.getters
    if (replace && (!user || isOffline)) return this.onQualityClose()
    this.hide()
    if (videos.length === 0) return
    // Their marks go, and with them the list.
    const wanted = [...videos]
    const earlier = replace ? 'kept' : undefined
    await this.store.dispatch('Contents/downloadQuality', { videos: wanted, quality, earlier })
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
}

const titles = (videos: Video[]) => videos.map(({ title }) => title).join(', ')
