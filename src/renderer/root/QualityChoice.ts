import { computed, reactive, watch } from 'vue'
import type { ChosenQuality } from '@/renderer/components/Modals/QualityChoiceModal.vue'
import type { Video } from '@/renderer/model/contents/Video'
import type { WindowStore } from '@/renderer/store/tables'
import { log } from '@/renderer/utils/log'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'
import type { RootDialogs } from './dialogs'

/** Asks for the quality of every download. Until the user has chosen, its videos are marked in the store. */
export class QualityChoice {
  private readonly asked = reactive(new Set<string>())
  /** The videos that the dialog asks about. Others can be marked, too: by the backup's wizard. */
  readonly videos = computed(() =>
    this.store.getters['Contents/getChoosingQualityVideos'].filter(({ id }) => this.asked.has(id)),
  )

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
    const { 'Authentication/currentUser': user, 'Authentication/offline': isOffline } = this.store.getters
    if (replace && (!user || isOffline)) return this.onQualityClose()
    this.hide()
    if (videos.length === 0) return
    // A copy, since `downloadQuality` removes the marks and so empties the live list.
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

  /** Closes the dialog when the user signs out, or when all its videos are gone from the library. */
  followLibrary(): Unsubscribe {
    const { getters } = this.store
    return watch(
      [() => this.videos.value.length, () => getters['Authentication/currentUser']],
      ([count, user]) => {
        if (this.asked.size && (!user || !count)) return this.onQualityClose()
      },
    )
  }

  private hide(): void {
    this.dialogs.displayQualityChoiceModal = false
    this.asked.clear()
  }
}

const titles = (videos: Video[]) => videos.map(({ title }) => title).join(', ')
