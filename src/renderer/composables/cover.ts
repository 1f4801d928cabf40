import { computed, type ComputedRef, watchEffect } from 'vue'
import type { AnyContent } from '@/renderer/model/contents/ContentStore'
import { useStore } from '@/renderer/store/use-store'

interface Shown {
  content: AnyContent
  /** It is to be seen without a network: what this machine keeps of it comes first. */
  isKept: boolean
}

/** The address of a title's picture. One that is kept here is read when it is first shown; until then, the last stays. */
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
