/** What the screens of series and packs have in common. */
import { computed, onMounted, onUnmounted, ref, watch } from 'vue'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { announce, endsSession } from '@/renderer/store/session-errors'
import { useStore } from '@/renderer/store/use-store'
import { log } from '@/renderer/utils/log'
import { on, subscribeAll } from '@/renderer/utils/subscriptions'

interface CollectionScreen {
  /** Those of the collection that are on this machine or were to be. */
  downloaded(): Video[]
  /** Its own record and pictures, which show it without a network, last as long as one of its videos is here. */
  saveData(): Promise<void>
  removeData(): Promise<void>
  /** Once the library has been read: when the screen opens, and after every refresh. */
  onLibrary(): unknown
}

export function useCollectionView({ downloaded, saveData, removeData, onLibrary }: CollectionScreen) {
  const { getters } = useStore()
  const isGettingData = ref(false)
  const hasFailed = ref(false)

  onUnmounted(
    subscribeAll([
      // The actions log their failures; a download goes on without the record.
      on(Events.VIDEO_DOWNLOAD, () => {
        if (downloaded().length === 1) saveData().catch(() => undefined)
      }),
      on(Events.VIDEO_REMOVED, () => {
        if (!downloaded().length) removeData().catch(() => undefined)
      }),
    ]),
  )

  onMounted(onLibrary)
  watch(
    () => getters['Contents/isFetching'],
    (isFetching) => {
      if (!isFetching) onLibrary()
    },
  )

  return {
    isLoading: computed(() => getters['Contents/isFetching'] || isGettingData.value),
    /** The platform has not given the details that were asked for last. */
    hasFailed,
    /** Asks the platform for details. Without them the screen shows what the library holds. */
    async getData(fetchDetails: () => Promise<void>) {
      if (getters['Authentication/offline']) return
      isGettingData.value = true
      hasFailed.value = false
      try {
        await fetchDetails()
      } catch (error) {
        log.error('The details were not read: ', error)
        if (endsSession(error)) announce(error)
        else hasFailed.value = true
      }
      isGettingData.value = false
    },
  }
}
