/*
 * Turns key events into menu actions. A key press is first compared with the accelerators in the
 * item tree, where a match activates the item or opens its submenu on the bar; failing that, Alt
 * with a letter or a plain F10 enters the bar. Alt by itself acts on release, so key down and key
 * up share a flag that other input clears.
 */
import { letterOf } from '@/letter-of'
import { editsText, matches, parseAccelerator } from './accelerators'
import type { MenuBar } from './MenuBar'
import type { SystemKind } from '@/shell/types'
import type { UiMenuEntry, UiMenuItem } from './types'

/** The keys that reach the menu from the page: accelerators, Alt, F10 and Alt with a title's letter. */
export class MenuKeys {
  private items: UiMenuItem[] = []
  /** Alt went down, and nothing else has happened since. */
  private altAlone = false

  constructor(
    private readonly system: SystemKind,
    private readonly bar: MenuBar,
    private readonly activate: (key: string) => void,
  ) {}

  listen(signal: AbortSignal): void {
    const forget = () => (this.altAlone = false)
    for (const notice of ['blur', 'pointerdown', 'wheel']) {
      window.addEventListener(notice, forget, { capture: true, passive: true, signal })
    }
  }

  setItems(items: UiMenuItem[]): void {
    this.items = items
  }

  /** True when the menu has acted on the key. */
  onKeyDown(event: KeyboardEvent): boolean {
    const { key, altKey, ctrlKey, metaKey, shiftKey } = event
    // Set before the early returns below, so that every further key clears it: after Alt, then
    // Tab, releasing Alt no longer enters the bar.
    this.altAlone = key === 'Alt' && !ctrlKey && !metaKey && !shiftKey && this.system !== 'darwin'
    if (event.getModifierState('AltGraph')) return false
    // Editing keys stay with a focused field, even when an item has the same accelerator.
    if (isTextField(event) && editsText(event, this.system)) return false

    const found = withAccelerator(this.items, event, this.system)
    if (found) {
      // Also for a disabled item: the browser must not reload the page in its place.
      event.preventDefault()
      if (!found.enabled) return false
      // A held key counts as handled but acts once, on its first press.
      if (event.repeat) return true
      if (found.item.submenu) this.bar.open(found.item.key)
      else this.activate(found.item.key)
      return true
    }
    const opened =
      (altKey &&
        !ctrlKey &&
        !metaKey &&
        this.system !== 'darwin' &&
        this.bar.enterByLetter(letterOf(event))) ||
      (key === 'F10' && !altKey && !ctrlKey && !metaKey && !shiftKey && this.bar.enter())
    if (opened) event.preventDefault()
    return opened
  }

  onKeyUp(event: KeyboardEvent): void {
    if (event.key === 'Alt' && this.altAlone && this.bar.enter()) event.preventDefault()
    this.altAlone = false
  }
}

function withAccelerator(
  entries: UiMenuEntry[],
  event: KeyboardEvent,
  system: SystemKind,
): { item: UiMenuItem; enabled: boolean } | undefined {
  for (const item of entries) {
    if (!item) continue
    if (item.accelerator && matches(parseAccelerator(item.accelerator, system), event)) {
      return { item, enabled: item.enabled }
    }
    const inside = withAccelerator(item.submenu ?? [], event, system)
    // A disabled parent disables everything below it: an enabled item in a disabled submenu comes
    // back with enabled false.
    if (inside) return { item: inside.item, enabled: inside.enabled && item.enabled }
  }
  return undefined
}

function isTextField(event: KeyboardEvent): boolean {
  // The composed path starts at the innermost element, while `event.target` would name the host of
  // an open shadow root.
  const [target] = event.composedPath()
  if (target instanceof HTMLInputElement)
    return !/^(button|checkbox|radio|range|submit|reset|color|file|image)$/.test(target.type)
  return target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable)
}
