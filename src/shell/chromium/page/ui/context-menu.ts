/*
 * Shows a menu layer at a point and turns its outcome into a promise. While it is open it takes
 * the stage's keyboard, and every way of closing runs through one function that undoes the setup
 * and then resolves.
 */
import { rememberFocus } from './dom'
import { MenuLayer } from './MenuLayer'
import type { Stage } from './stage'

/** A menu at a point of the page. Resolves with the place of the chosen entry, or nothing. */
export function openContextMenu(
  stage: Stage,
  entries: (string | null)[],
  point: { x: number; y: number },
): Promise<number | undefined> {
  return new Promise((resolve) => {
    const closing = new AbortController()
    const close = (chosen?: number) => {
      // The first call wins. Aborting also removes the listeners below, which take the controller
      // as their options for its `signal`.
      if (closing.signal.aborted) return
      closing.abort()
      release()
      layer.remove()
      restoreFocus()
      resolve(chosen)
    }
    const release = stage.keyboard.take({
      onKeyDown(event) {
        event.preventDefault()
        if (!layer.onKeyDown(event) && ['Escape', 'Tab', 'Alt', 'F10'].includes(event.key)) close()
      },
      onOvertaken: () => close(),
    })
    // Must come before the layer opens, because opening moves the focus into the menu.
    const restoreFocus = rememberFocus()
    const layer = new MenuLayer(stage.root, stage.system, {
      choose: (item) => close(Number(item.key)),
      dismiss: () => close(),
    })
    for (const notice of ['blur', 'resize']) window.addEventListener(notice, () => close(), closing)
    stage.ended.addEventListener('abort', () => close(), closing)

    const items = entries.map((label, place) =>
      label === null ? null : { key: String(place), label: label.replaceAll('&', '&&'), enabled: true },
    )
    const anchor = { left: point.x, right: point.x, top: point.y, bottom: point.y }
    layer.open('Menu contextuel', items, anchor, 'beside', false)
  })
}
