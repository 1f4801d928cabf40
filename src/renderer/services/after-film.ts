import type { Router } from 'vue-router'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Tells whether a film plays. Without it, none does. */
let router: Pick<Router, 'currentRoute' | 'afterEach'> | undefined

export function followFilms(those: NonNullable<typeof router>): void {
  router = those
}

const isPlaying = () => router?.currentRoute.value.path.startsWith('/player')

/** Calls `act` at once, or, while a film plays, when the user leaves the player: no message may cover a film. */
export function afterFilm(act: () => void): Unsubscribe {
  if (!router || !isPlaying()) {
    act()
    return () => undefined
  }
  const stop = router.afterEach(() => {
    if (isPlaying()) return
    stop()
    act()
  })
  return stop
}
