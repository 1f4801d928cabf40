const controls = 'a, button, input, label, select, [role], [tabindex]'

/**
 * A double click is meant for what its first press hit. That press often brings something else to the same place, such
 * as a dialog over the screen or the screen after a dialog: the second press starts nothing there.
 */
export function keepDoubleClicksTogether(): void {
  let pressed: Element | null = null
  const onClick = (event: MouseEvent) => {
    const control = event.target instanceof Element ? event.target.closest(controls) : null
    // A click by the keyboard has the `detail` 0, and does not count as a press.
    if (event.detail === 1) pressed = control
    if (event.detail < 2 || control === pressed) return
    event.preventDefault()
    event.stopPropagation()
  }
  for (const type of ['click', 'dblclick'] as const) window.addEventListener(type, onClick, true)
}
