import type { SystemKind } from '@/shell/types'
import { make } from './dom'
import { itemsForLetter, parseLabel } from './labels'
import { MenuPanel } from './MenuPanel'
import { placeMenu } from './placement'
import type { Box, Side } from './placement'
import type { UiMenuEntry, UiMenuItem } from './types'

/** Milliseconds until an item under the pointer closes another's submenu, to which the pointer may be on its way. */
const pointerPatience = 180

/** Border and padding of a menu, in pixels. */
const panelEdge = 6

export interface MenuLayerEvents {
  choose(item: UiMenuItem): void
  /** The user pressed a pointer button beside the menus. */
  dismiss(): void
}

/**
 * An open menu with its submenus, over everything else in the page. A press beside them closes them and reaches
 * nothing below.
 */
export class MenuLayer {
  private readonly element = make('div', { class: 'menu-layer', popover: 'manual' })
  private readonly panels: MenuPanel[] = []
  private readonly places: { anchor: Box; side: Side }[] = []
  private pointerTimer: number | undefined

  constructor(
    parent: ShadowRoot,
    private readonly system: SystemKind,
    private readonly events: MenuLayerEvents,
  ) {
    parent.append(this.element)
    this.element.showPopover()
    this.element.addEventListener('pointerdown', (event) => {
      event.preventDefault()
      if (event.target === this.element) this.events.dismiss()
    })
    this.element.addEventListener('mousedown', (event) => event.preventDefault())
    this.element.addEventListener('pointermove', (event) => this.onPointerMove(event))
    this.element.addEventListener('pointerup', (event) => {
      if (event.button === 0) this.chooseAt(event.target)
    })
    // Screen readers click without a pointer.
    this.element.addEventListener('click', (event) => {
      if (event.detail === 0) this.chooseAt(event.target)
    })
  }

  get isOpen(): boolean {
    return this.panels.length > 0
  }

  /** Underlines the letters that choose the items. */
  showLetters(shown: boolean): void {
    this.element.classList.toggle('keyboard', shown)
  }

  /** Opens a menu in place of the open one. */
  open(name: string, entries: UiMenuEntry[], anchor: Box, side: Side, focusFirst: boolean): void {
    this.close()
    this.openPanel(new MenuPanel(this.system, name), entries, { anchor, side }, focusFirst)
  }

  close(): void {
    this.closeFrom(0)
  }

  remove(): void {
    this.close()
    this.element.remove()
  }

  /** Draws the open menus anew; a submenu whose item is gone or disabled closes. */
  update(entries: UiMenuEntry[]): void {
    let current: UiMenuEntry[] | undefined = entries
    for (const [level, panel] of this.panels.entries()) {
      if (level > 0) {
        const opener: UiMenuItem | undefined = this.panels[level - 1]?.items.find(
          (item) => item.key === panel.openedBy,
        )
        current = opener?.enabled ? opener.submenu : undefined
      }
      if (!current) return this.closeFrom(level)
      panel.draw(current)
      this.place(level)
      this.panels[level - 1]?.markOpen(panel.openedBy)
    }
  }

  /** False when the key is not for these menus: it goes to a neighbouring menu, or leaves the menus. */
  onKeyDown(event: KeyboardEvent): boolean {
    const panel = this.panels.at(-1)
    if (!panel || event.ctrlKey || event.metaKey || event.altKey) return false
    const { items, focused } = panel
    const at = focused ? items.indexOf(focused) : undefined
    const focusAt = (place: number) => panel.focus(items.at(place % items.length)?.key)
    // A submenu that the pointer has opened has no focused item yet.
    if (!focused && this.panels.length > 1 && ['ArrowRight', 'Enter', ' '].includes(event.key)) {
      focusAt(0)
      return true
    }
    switch (event.key) {
      case 'ArrowDown':
        focusAt(at === undefined ? 0 : at + 1)
        return true
      case 'ArrowUp':
        focusAt(at === undefined ? -1 : at - 1)
        return true
      case 'Home':
        focusAt(0)
        return true
      case 'End':
        focusAt(-1)
        return true
      case 'Enter':
      case ' ':
        if (focused && !event.repeat) this.choose(focused, true)
        return true
      case 'ArrowRight':
        if (!focused?.submenu || !focused.enabled) return false
        this.choose(focused, true)
        return true
      case 'ArrowLeft':
      case 'Escape':
        if (this.panels.length < 2) return false
        this.closeFrom(this.panels.length - 1)
        return true
    }
    if (event.key.length !== 1) return false
    const [next, ...others] = itemsForLetter(items, event.key, focused)
    if (!next) return true
    panel.focus(next.key)
    if (others.length === 0) this.choose(next, true)
    return true
  }

  private chooseAt(target: EventTarget | null): void {
    const panel = this.panels.find(({ element }) => target instanceof Node && element.contains(target))
    const item = panel?.itemAt(target)
    if (!panel || !item) return
    this.closeFrom(this.panels.indexOf(panel) + 1)
    this.choose(item, false)
  }

  private choose(item: UiMenuItem, focusFirst: boolean): void {
    if (!item.enabled) return
    if (item.submenu) this.openSubmenu(item, focusFirst)
    else this.events.choose(item)
  }

  private openSubmenu(item: UiMenuItem, focusFirst: boolean): void {
    const panel = this.panels.at(-1)
    const box = panel?.boxOf(item.key)
    if (!panel || !box || !item.submenu) return
    panel.markOpen(item.key)
    // The submenu's first item is level with this one.
    const anchor = { left: box.left, right: box.right, top: box.top - panelEdge, bottom: box.bottom }
    const submenu = new MenuPanel(this.system, parseLabel(item.label).text, item.key)
    this.openPanel(submenu, item.submenu, { anchor, side: 'beside' }, focusFirst)
  }

  private openPanel(
    panel: MenuPanel,
    entries: UiMenuEntry[],
    place: { anchor: Box; side: Side },
    focusFirst: boolean,
  ): void {
    this.panels.push(panel)
    this.places.push(place)
    panel.draw(entries)
    this.element.append(panel.element)
    this.place(this.panels.length - 1)
    if (focusFirst) panel.focus(panel.items[0]?.key)
    else if (this.panels.length === 1) panel.focus()
  }

  private place(level: number): void {
    const { element } = this.panels[level]!
    const { anchor, side } = this.places[level]!
    const { scrollTop } = element
    element.style.maxHeight = ''
    const room = { width: window.innerWidth, height: window.innerHeight }
    const size = { width: element.offsetWidth, height: element.offsetHeight }
    const { left, top, maxHeight } = placeMenu(anchor, side, size, room)
    element.style.left = `${left}px`
    element.style.top = `${top}px`
    element.style.maxHeight = `${maxHeight}px`
    element.scrollTop = scrollTop
  }

  /** Closes this menu and its submenus, and gives the focus to the item that had opened it. */
  private closeFrom(level: number): void {
    window.clearTimeout(this.pointerTimer)
    const [first] = this.panels.splice(level).map((panel) => {
      panel.element.remove()
      return panel
    })
    this.places.splice(level)
    const parent = this.panels.at(-1)
    if (!first || !parent) return
    parent.markOpen(undefined)
    if (!parent.focused) parent.focus(first.openedBy)
  }

  /** Closes the submenus of a menu, but for that of one item. */
  private closeAfter(panel: MenuPanel, item: UiMenuItem): void {
    const next = this.panels.indexOf(panel) + 1
    if (this.panels[next]?.openedBy === item.key) this.closeFrom(next + 1)
    else this.closeFrom(next)
  }

  private onPointerMove(event: PointerEvent): void {
    const panel = this.panels.find(
      ({ element }) => event.target instanceof Node && element.contains(event.target),
    )
    const item = panel?.itemAt(event.target)
    // A menu that opens under a resting pointer leaves the focus where the keyboard put it.
    const resting = event.movementX === 0 && event.movementY === 0
    if (!panel || !item || resting || panel.focused === item) return
    panel.focus(item.key)
    window.clearTimeout(this.pointerTimer)
    this.pointerTimer = window.setTimeout(() => {
      this.closeAfter(panel, item)
      if (item.submenu && item.enabled && this.panels.at(-1) === panel) this.openSubmenu(item, false)
    }, pointerPatience)
  }
}
