const inputEvents =
  'pointerdown pointerup mousedown mouseup click dblclick auxclick contextmenu keydown keypress keyup'.split(
    ' ',
  )

/**
 * Keeps the user's input from the page while a modal window lies over it. Call it before anything else listens: the
 * blocker has to get each event first.
 */
export function createInputBlocker(onAttempt: () => void): (blocked: boolean) => void {
  let isBlocked = false
  for (const name of inputEvents) {
    const listen = (event: Event) => {
      if (!isBlocked || !event.isTrusted) return
      event.preventDefault()
      event.stopImmediatePropagation()
      if (name === 'pointerdown' || name === 'keydown') onAttempt()
    }
    addEventListener(name, listen, { capture: true })
  }
  return (blocked) => void (isBlocked = blocked)
}
