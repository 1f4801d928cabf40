import type { Directive } from 'vue'

type Handler = (event: MouseEvent) => void

const bound = new WeakMap<HTMLElement, { handler: Handler; listening: AbortController }>()

/**
 * `v-click-outside="close"` calls `close` for every click that reaches the page's body from outside the element. A
 * click whose propagation was stopped is not seen.
 */
export const ClickOutside: Directive<HTMLElement, Handler> = {
  mounted(element, { value }) {
    const binding = { handler: value, listening: new AbortController() }
    const since = performance.now()
    bound.set(element, binding)
    document.body.addEventListener(
      'click',
      (event) => {
        // The click that made the element appear may still be on its way up.
        if (event.timeStamp < since) return
        // A target that its own click has removed was inside all the same.
        if (!event.composedPath().includes(element)) binding.handler(event)
      },
      binding.listening,
    )
  },
  updated(element, { value }) {
    bound.get(element)!.handler = value
  },
  beforeUnmount(element) {
    bound.get(element)?.listening.abort()
  },
}
