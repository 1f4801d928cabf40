import { computed, reactive } from 'vue'
import type { ContentStore } from './ContentStore'

/**
 * Makes the content store reactive. Screens and the index notice changes made through the result and the objects that
 * it gives, but not those made to the original objects.
 */
export function observed(contents: ContentStore): ContentStore {
  const state = reactive(contents) as ContentStore
  state.keepIndex((make) => {
    const kept = computed(make)
    return () => kept.value
  })
  return state
}
