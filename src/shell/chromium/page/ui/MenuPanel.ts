/*
 * Renders menu entries as rows and maps each item's key to its row. Focus, hit testing and
 * position are all read through that map, so the DOM itself holds the focus state and no copy can
 * go stale. Each draw replaces all rows, after which the caller has to mark an open submenu again.
 */
import type { SystemKind } from '@/shell/types'
import { ariaAccelerator, parseAccelerator, showAccelerator } from './accelerators'
import { make } from './dom'
import { icon } from './icons'
import { parseLabel } from './labels'
import type { UiMenuEntry, UiMenuItem } from './types'

/** One open list of menu items. It draws and finds its rows; `MenuLayer` decides what happens with them. */
export class MenuPanel {
  readonly element: HTMLElement
  items: UiMenuItem[] = []
  /**
   * Rebuilt by each draw. Keys must be unique within a menu, or a later row would replace an
   * earlier one here.
   */
  private readonly rows = new Map<string, HTMLElement>()

  constructor(
    private readonly system: SystemKind,
    name: string,
    /** The key of the item whose submenu this is. */
    readonly openedBy?: string,
  ) {
    this.element = make('div', { class: 'menu', role: 'menu', 'aria-label': name, tabindex: -1 })
  }

  draw(entries: UiMenuEntry[]): void {
    // Read before the rows are cleared, since the getter looks them up. The new row with the same
    // key gets the focus back; if that item is gone, the menu itself takes it.
    const focused = this.focused
    this.items = entries.filter((entry) => entry !== null)
    this.rows.clear()
    const withTicks = this.items.some((item) => item.checked !== undefined)
    this.element.classList.toggle('with-ticks', withTicks)
    this.element.replaceChildren(
      ...entries.map((entry) =>
        entry ? this.row(entry) : make('div', { class: 'line', role: 'separator' }),
      ),
    )
    if (focused) this.focus(focused.key)
  }

  get focused(): UiMenuItem | undefined {
    return this.items.find((item) => this.rows.get(item.key)?.matches(':focus'))
  }

  itemAt(target: EventTarget | null): UiMenuItem | undefined {
    // The target may be a span or icon inside the row, hence `contains`. A separator has no row in
    // the map and gives undefined.
    return this.items.find((item) => target instanceof Node && this.rows.get(item.key)?.contains(target))
  }

  boxOf(key: string): DOMRect | undefined {
    return this.rows.get(key)?.getBoundingClientRect()
  }

  /** Focuses the item with this key, or the menu itself when there is no such item. */
  focus(key?: string): void {
    const row = key === undefined ? undefined : this.rows.get(key)
    ;(row ?? this.element).focus()
  }

  markOpen(key: string | undefined): void {
    for (const [rowKey, row] of this.rows) {
      // Rows without a submenu have no `aria-haspopup` and must not get an expanded state. An
      // undefined key marks all the others as collapsed.
      if (row.ariaHasPopup) row.ariaExpanded = String(rowKey === key)
    }
  }

  private row(item: UiMenuItem): HTMLElement {
    const accelerator = item.accelerator ? parseAccelerator(item.accelerator, this.system) : undefined
    const tickable = item.checked !== undefined
    const row = make(
      'div',
      {
        class: 'item',
        role: tickable ? 'menuitemcheckbox' : 'menuitem',
        tabindex: -1,
        'aria-label': parseLabel(item.label).text,
        'aria-checked': tickable ? String(item.checked) : undefined,
        'aria-disabled': item.enabled ? undefined : 'true',
        'aria-haspopup': item.submenu ? 'menu' : undefined,
        'aria-expanded': item.submenu ? 'false' : undefined,
        'aria-keyshortcuts': accelerator && ariaAccelerator(accelerator),
      },
      make('span', { class: 'tick' }, ...(item.checked ? [icon('tick')] : [])),
      make('span', { class: 'label' }, ...labelNodes(item.label)),
    )
    if (accelerator) row.append(make('span', { class: 'keys' }, showAccelerator(accelerator, this.system)))
    if (item.submenu) row.append(icon('next'))
    this.rows.set(item.key, row)
    return row
  }
}

/** The label's text, with the letter that chooses it underlined. */
export function labelNodes(label: string): (Node | string)[] {
  const { text, mark } = parseLabel(label)
  // A negative mark means that no letter is underlined. With text "Open" and mark 1, the parts are
  // "O", an underlined "p" and "en".
  if (mark < 0) return [text]
  return [text.slice(0, mark), make('u', {}, text.charAt(mark)), text.slice(mark + 1)]
}
