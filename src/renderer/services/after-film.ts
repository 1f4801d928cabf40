import type { Router } from 'vue-router'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Calls `act` at once, or, while a film plays, when the user leaves the player: no message may cover a film. */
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
