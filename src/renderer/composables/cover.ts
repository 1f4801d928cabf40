import { computed, type ComputedRef, watchEffect } from 'vue'
import type { AnyContent } from '@/renderer/model/contents/ContentStore'
import { useStore } from '@/renderer/store/use-store'

interface Shown {
  content: AnyContent
  /** The title can be shown without a network: its stored image is preferred to the address. */
  isKept: boolean
}

/** The address of a title's picture. A stored one is read when it is first shown; until then the last address stays. */
export function useCover(current: () => Shown, picture: 'cover' | 'banner' = 'cover'): ComputedRef<string> {
  const { dispatch } = useStore()
  const image = `${picture}Data` as const
  watchEffect(() => {
    const { content, isKept } = current()
    if (isKept && content[image] === undefined) void dispatch('Contents/readImage', { content, image })
  })
  return computed<string>((last = '') => {
    const { content, isKept } = current()
    if (isKept && content[image] === undefined) return last
    return (isKept && content[image]) || content[`${picture}Url`] || ''
  })
}
