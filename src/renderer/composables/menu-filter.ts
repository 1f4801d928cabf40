import { computed } from 'vue'
import { ContentFilterType } from '@/constants'
import { useStore } from '@/renderer/store/use-store'
import { getFilterLabel } from '@/renderer/utils/string'

/** The filter that the user has chosen in the application's menu. */
export function useMenuFilter() {
  const { getters, dispatch } = useStore()
  const menuFilter = computed(() => getters['Parameters/getFilterType'])
  return {
    menuFilter,
    /** The filter may hide some titles. */
    hasMenuFilter: computed(() => menuFilter.value !== ContentFilterType.ALL),
    menuFilterLabel: computed(() => getFilterLabel(menuFilter.value)),
    removeMenuFilter: () => void dispatch('Parameters/filterContent', { filter: ContentFilterType.ALL }),
  }
}
