import type { Directive } from 'vue'

type Handler = (event: MouseEvent) => void

/** A library has thousands of cards with a menu: one listener serves them all. */
const bound = new Map<HTMLElement, { handler: Handler; since: number }>()

function onClick(event: MouseEvent) {
  // A click can remove its target from the element: the path still tells that it was inside.
  const path = new Set(event.composedPath())
  for (const [element, { handler, since }] of bound) {
    // The click that made an element appear may still be on its way up.
    if (event.timeStamp >= since && !path.has(element)) handler(event)
  }
}

/**
 * `v-click-outside="close"` calls `close` for every click that reaches the page's body from outside the element. A
 * click whose propagation was stopped is not seen.
 */
export const ClickOutside: Directive<HTMLElement, Handler> = {
  mounted(element, { value }) {
    if (!bound.size) document.body.addEventListener('click', onClick)
    bound.set(element, { handler: value, since: performance.now() })
  },
  updated(element, { value }) {
    bound.get(element)!.handler = value
  },
  beforeUnmount(element) {
    bound.delete(element)
    if (!bound.size) document.body.removeEventListener('click', onClick)
  },
}
