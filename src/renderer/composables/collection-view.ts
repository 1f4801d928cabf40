/** What the screens of series and packs have in common. */
import { computed, onMounted, onUnmounted, ref, watch } from 'vue'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import type { VideoCollection } from '@/renderer/model/contents/VideoCollection'
import { announce, endsSession } from '@/renderer/store/session-errors'
import { useStore } from '@/renderer/store/use-store'
import { log } from '@/renderer/utils/log'
import { on, subscribeAll } from '@/renderer/utils/subscriptions'

interface CollectionScreen {
  /** The collection's videos that are downloaded or whose download has failed. */
  downloaded(): Video[]
  /** Stores the collection's record and images, which are kept as long as one of its videos is `downloaded`. */
  saveData(): Promise<void>
  removeData(): Promise<void>
  /** Called when the screen opens, and after every refresh of the library. */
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
    /** The last request for details has failed. */
    hasFailed,
    /**
     * Asks the platform for a collection's details, which it gives only to the household that holds it. Without them the
     * screen shows what the library holds.
     */
    async getData({ householdId }: VideoCollection, fetchDetails: () => Promise<void>) {
      hasFailed.value = false
      const user = getters['Authentication/currentUser']
      const isHis = user?.mayUsePlatform && user.householdId === householdId
      if (!isHis || getters['Authentication/offline']) return
      isGettingData.value = true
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
