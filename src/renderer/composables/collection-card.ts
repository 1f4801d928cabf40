/** Binds the rules of a collection's card to the store: the cards of series and packs use it. */
import { computed, ref } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { i18n } from '@/i18n'
import { Events } from '@/renderer/events'
import type { Video } from '@/renderer/model/contents/Video'
import { Routes } from '@/renderer/routes'
import { ModalPopinService } from '@/renderer/services/ModalPopinService'
import { useStore } from '@/renderer/store/use-store'
import { bus } from '@/renderer/utils/bus'
import { isOnline } from './card-rules'
import {
  type CollectionAction,
  collectionCard,
  collectionRemovalQuestion,
  type CollectionTexts,
} from './collection-rules'
import { useConnection, useFreeze } from './connection'

export interface Collection {
  readonly title: string
  readonly videos: Video[]
  readonly total: number
  readonly texts: CollectionTexts
  /** Stores the collection's record and images, so that it can be shown without a network. */
  saveData(): Promise<void>
  removeData(): Promise<void>
  /** Its screen among the user's titles, or among his downloads. */
  open(inDownloads: boolean): { name: Routes; params: Record<string, string> }
}

export function useCollectionCard(collection: Collection) {
  const store = useStore()
  const router = useRouter()
  const route = useRoute()
  const connection = useConnection()
  const isFrozen = useFreeze()
  const isRemoving = ref(false)

  const card = computed(() =>
    collectionCard(collection.videos, collection.total, collection.texts, {
      isOnline: isOnline(connection),
      isRemoving: isRemoving.value,
    }),
  )

  const actions: Record<CollectionAction, () => void> = {
    download: () => void onDownload(),
    changeQuality: onChangeQuality,
    remove: onRemove,
    open: onOpenContent,
  }
  const actionMenu = computed(() =>
    card.value.menu.map(({ id, label, action }) => ({ id, label, callback: actions[action] })),
  )

  /**
   * Stores the collection first, so that its videos are shown in it without a network. If that fails, the next refresh of
   * the library stores it, and until then they are shown alone.
   */
  async function onDownload() {
    if (isRemoving.value) return
    await collection.saveData().catch(() => undefined)
    bus.$emit(Events.VIDEO_CHOOSE_QUALITY, card.value.notDownloaded)
  }

  function onChangeQuality() {
    if (!isRemoving.value) bus.$emit(Events.VIDEO_CHOOSE_QUALITY, card.value.replaceable)
  }

  function onRemove() {
    if (isRemoving.value) return
    const { title, texts } = collection
    ModalPopinService.getInstance().popin({
      title: i18n.t('REMOVE_POPIN_TITLE'),
      html: true,
      content: collectionRemovalQuestion(title, texts, isFrozen()),
      button1: { label: i18n.t('OK'), cb: () => void startRemove() },
      button2: { label: i18n.t('CANCEL') },
    })
  }

  async function startRemove() {
    isRemoving.value = true
    try {
      await store.dispatch('Contents/removeVideos', { videos: card.value.downloaded })
      await collection.removeData()
    } catch {
      // The collection's record stays for the videos that are left. The actions have logged the failure.
    } finally {
      isRemoving.value = false
    }
  }

  function onOpenContent() {
    const inDownloads = String(route.name).startsWith(Routes.DownloadsCategories) || connection.isOffline
    void router.push(collection.open(inDownloads))
  }

  /** A click anywhere on the card, but for its menu. */
  function onOpen({ target }: Event) {
    if (!(target as Element).closest('.drop-down-menu')) onOpenContent()
  }

  return { card, actionMenu, onOpen }
}
