const signs = ['keydown', 'keyup', 'pointermove', 'pointerover'] as const

/**
 * Keeps the browser from enlarging the page by Ctrl and the wheel. Every listener that can refuse the wheel slows down
 * scrolling, so it is there only while Ctrl is held.
 */
export function refuseWheelZoom(signal: AbortSignal): void {
  const refuse = (event: WheelEvent) => event.ctrlKey && event.preventDefault()
  const follow = ({ ctrlKey }: KeyboardEvent | PointerEvent) => {
    if (ctrlKey) window.addEventListener('wheel', refuse, { passive: false, signal })
    else window.removeEventListener('wheel', refuse)
  }
  for (const sign of signs) window.addEventListener(sign, follow, { capture: true, signal })
}
