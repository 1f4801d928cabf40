import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { tabStops } from '@/renderer/composables/focus'
import type { Unsubscribe } from '@/renderer/utils/subscriptions'

/** Where the user was on a screen when he left it. */
interface Place {
  scrolled: number
  /** Which of the screen's controls had the keyboard; -1 for none. */
  control: number
}

/**
 * A new screen is seen from its top, with the keyboard at its start. Who comes back to one finds it as he left it: by a
 * list of thousands of titles, he would otherwise look for his place again after each of them.
 */
export function followScreens(router: Router, area: () => HTMLElement): Unsubscribe {
  const list = () => area().querySelector('.view__container')
  const places = new Map<string, Place>()

  let isBack = false
  const stopListening = router.options.history.listen((_to, _from, { delta }) => (isBack = delta < 0))
  const stopFollowing = router.afterEach(async (to, from, failure) => {
    const place = isBack ? places.get(to.fullPath) : undefined
    isBack = false
    if (failure) return

    // The screen that is left is still there.
    const control = tabStops(area()).findIndex((element) => element.matches(':focus-visible'))
    places.set(from.fullPath, { scrolled: list()?.scrollTop ?? 0, control })
    await nextTick()

    area().scrollIntoView()
    list()?.scrollTo({ top: place?.scrolled ?? 0 })
    // A control that stays, such as the header's, keeps the keyboard.
    const focused = document.activeElement
    if (focused !== document.body && focused !== area()) return
    const start = (place && tabStops(area())[place.control]) ?? area()
    start.focus({ preventScroll: true })
  })
  return () => {
    stopListening()
    stopFollowing()
  }
}
