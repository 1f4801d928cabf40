import type { Router } from 'vue-router'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Does it at once, or when the film that plays is left, in whatever way: no news lies over a film. */
export function afterFilm({ currentRoute, afterEach }: Router, act: () => void): Unsubscribe {
  const isPlaying = () => currentRoute.value.path.startsWith('/player')
  if (!isPlaying()) {
    act()
    return () => undefined
  }
  const stop = afterEach(() => {
    if (isPlaying()) return
    stop()
    act()
  })
  return stop
}
