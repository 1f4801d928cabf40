import { computed } from 'vue'
import { useCoreService } from '../../CoreService'
import { PlaylistType } from '../../enumerations'
import { getBreakpointLayout } from '../zapping/layout'

/** What the closed and the open list show of the host's playlist. */
export function usePlaylist() {
  const { contentStore, layoutService } = useCoreService()
  const playlist = computed(() => contentStore.playlist)
  const items = computed(() => playlist.value?.items ?? [])
  const isPack = computed(() => playlist.value?.type === PlaylistType.PACK)
  return {
    playlist,
    items,
    isPack,
    /** The place of what plays; -1 when that is not in the playlist. */
    current: computed(() => items.value.findIndex(({ content }) => content.id === contentStore.content?.id)),
    layout: computed(() => getBreakpointLayout(layoutService.currentBreakpoint, isPack.value)),
  }
}
