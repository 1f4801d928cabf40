import { computed, reactive } from 'vue'
import type { ContentStore } from '@/renderer/model/contents/ContentStore'

/**
 * The content store as the window's state: screens and index follow whatever is changed through the result and the
 * objects that it gives. A change made past it, on an object as it was before it came into the store, reaches neither.
 */
export function observed(contents: ContentStore): ContentStore {
  const state = reactive(contents) as ContentStore
  state.keepIndex((make) => {
    const kept = computed(make)
    return () => kept.value
  })
  return state
}
