/*
 * Draws the application's menu titles and runs the bar's keyboard and mouse use. A use begins with
 * the first `goTo`, which takes the keyboard, remembers the focus and creates the layer for the
 * open menu; `leave` gives all of this back. In between, every move to another title goes through
 * `goTo` again with the same layer. `draw` rebuilds the titles from `items` and shows the bar when
 * it has a place on the page or is in use.
 */
import { make, rememberFocus } from './dom'
import type { KeyOwner } from './Keyboard'
import { itemsForLetter, markedLetter, parseLabel, plain } from './labels'
import { MenuLayer } from './MenuLayer'
import { labelNodes } from './MenuPanel'
import type { Stage } from './stage'
import type { UiMenuItem } from './types'

const barHeight = 30

/** The menu bar at the top of the page. While it is in use it has the keyboard, and is shown in full screen too. */
export class MenuBar implements KeyOwner {
  private readonly element = make('div', {
    class: 'bar',
    role: 'menubar',
    'aria-label': 'Menu de l’application',
    popover: 'manual',
  })
  /**
   * The drawn titles by item key. `draw` fills it anew, so an element taken from it is out of date
   * after the next drawing.
   */
  private readonly titles = new Map<string, HTMLElement>()
  private items: UiMenuItem[] = []
  private visible = true
  private fullScreen = false
  /** Set while the bar is in use. */
  private use: { layer: MenuLayer; giveBack: (() => void)[] } | undefined
  /**
   * The key of the title in use. It is a key and not an item, because `setItems` can replace the
   * items during a use.
   */
  private current: string | undefined

  constructor(
    private readonly stage: Stage,
    private readonly activate: (key: string) => void,
  ) {
    stage.root.append(this.element)
    const options = { signal: stage.ended }
    this.element.addEventListener('pointerdown', (event) => this.onPointerDown(event))
    // Keeps the browser from moving the focus on a press. `goTo` sets it, after the old focus has
    // been remembered.
    this.element.addEventListener('mousedown', (event) => event.preventDefault())
    this.element.addEventListener('pointermove', (event) => this.onPointerMove(event))
    this.element.addEventListener('click', (event) => {
      // A click with detail 0 comes from no pointer press, but for example from a script. Clicks
      // of the mouse were already handled at pointerdown and would toggle the menu a second time.
      if (event.detail === 0) this.toggle(this.itemAt(event.target))
    })
    const displayMode = window.matchMedia('(display-mode: fullscreen)')
    this.fullScreen = displayMode.matches
    displayMode.addEventListener('change', () => this.setFullScreen(displayMode.matches), options)
    document.addEventListener('fullscreenchange', () => this.draw(), options)
    window.addEventListener('blur', () => this.leave(), options)
    window.addEventListener('resize', () => this.leave(), options)
    stage.ended.addEventListener('abort', () => {
      this.leave()
      document.documentElement.style.removeProperty('--shell-menu-bar-height')
    })
    void stage.ready.then(() => this.draw())
  }

  setItems(items: UiMenuItem[]): void {
    this.items = items
    // Looks the current key up among the new items, so a menu that stays open goes on with its new
    // content.
    const current = this.item(this.current)
    // The title in use is gone, so the use ends before the bar is drawn anew.
    if (this.use && !current) this.leave()
    this.draw()
    if (!this.use?.layer.isOpen) return
    // The open menu is updated in place. If its title is now disabled or has lost its submenu, the
    // whole use ends.
    if (current?.enabled && current.submenu) this.use.layer.update(current.submenu)
    else this.leave()
  }

  setVisible(visible: boolean): void {
    this.visible = visible
    this.draw()
  }

  setFullScreen(on: boolean): void {
    this.fullScreen = on
    this.draw()
  }

  /** Alt and F10: the first title takes the focus. */
  enter(): boolean {
    // Without items there is nothing to enter, and the caller gets false.
    const first = this.items[0]
    if (first) this.goTo(first, false)
    return first !== undefined
  }

  /** Opens the menu whose title marks this letter. */
  enterByLetter(letter: string): boolean {
    const item = this.items.find(({ label }) => markedLetter(label) === plain(letter))
    if (item) this.goTo(item, true)
    return item !== undefined
  }

  open(key: string): void {
    const item = this.item(key)
    if (item) this.goTo(item, true)
  }

  onKeyDown(event: KeyboardEvent): void {
    event.preventDefault()
    const layer = this.use?.layer
    // The layer sees each key first. Only those it doesn't act on move between the titles.
    if (!layer || layer.onKeyDown(event)) return
    const at = this.items.findIndex(({ key }) => key === this.current)
    const goTo = (place: number, open: boolean) => {
      // Places go round: with 4 titles, 4 becomes 0, and -1 stays -1, which `at` reads as the last
      // one. ArrowLeft on the first title and End both use this.
      const item = this.items.at(place % this.items.length)
      if (item) this.goTo(item, open)
    }
    switch (event.key) {
      case 'ArrowRight':
        // An open menu stays open while the arrows move along the bar; with closed menus only the
        // focus moves.
        return goTo(at + 1, layer.isOpen)
      case 'ArrowLeft':
        return goTo(at - 1, layer.isOpen)
      case 'Home':
        return goTo(0, false)
      case 'End':
        return goTo(-1, false)
      case 'ArrowDown':
      case 'ArrowUp':
      case 'Enter':
      case ' ':
        return goTo(at, true)
      case 'Escape':
        // The first Escape closes the menu and keeps its title focused, the second leaves the bar.
        return layer.isOpen ? goTo(at, false) : this.leave()
      case 'Alt':
      case 'F10':
      case 'Tab':
        return this.leave()
    }
    // Named keys such as "Shift" have longer names and are not taken for letters.
    const [item] = event.key.length === 1 ? itemsForLetter(this.items, event.key, this.items[at]) : []
    if (item) this.goTo(item, true)
  }

  onOvertaken(): void {
    this.leave()
  }

  private leave(): void {
    const { use } = this
    if (!use) return
    // Cleared before anything is given back, so that a further call of `leave` on the way returns
    // at once, and the drawing at the end no longer counts the bar as in use.
    this.use = undefined
    this.current = undefined
    this.element.classList.remove('keyboard')
    for (const giveBack of use.giveBack) giveBack()
    this.draw()
  }

  private goTo(item: UiMenuItem, open: boolean, byKeyboard = true): void {
    // Only the first call of a use begins one; later calls keep its layer and the remembered
    // focus.
    const { layer } = (this.use ??= this.begin())
    this.current = item.key
    this.element.classList.toggle('keyboard', byKeyboard)
    layer.showLetters(byKeyboard)
    // Closes the menu of the previous title before the focus moves on. A disabled title is focused
    // too, but opens nothing.
    layer.close()
    this.titles.get(item.key)?.focus()
    if (open && item.enabled) {
      // A title without a submenu is itself a command and is carried out at once.
      if (!item.submenu) return this.choose(item)
      const { left, right } = this.titles.get(item.key)!.getBoundingClientRect()
      // The title gives the sides, but the bar gives top and bottom, so the menu hangs from the
      // bar's lower edge at 30 pixels.
      const anchor = { left, right, top: 0, bottom: barHeight }
      layer.open(parseLabel(item.label).text, item.submenu, anchor, 'below', byKeyboard)
    }
    this.markOpen()
  }

  private begin(): { layer: MenuLayer; giveBack: (() => void)[] } {
    // Taking the keys first calls `onOvertaken` of a part that is already open, so the focus is
    // remembered after that part has had its turn to close.
    const release = this.stage.keyboard.take(this)
    const restoreFocus = rememberFocus()
    const layer = new MenuLayer(this.stage.root, this.stage.system, {
      choose: (item) => this.choose(item),
      dismiss: () => this.leave(),
    })
    // Showing the bar again puts it above the menu layer, and above an element that fills the screen.
    if (this.element.matches(':popover-open')) this.element.hidePopover()
    this.element.showPopover()
    // `leave` runs these in order: the keys are released and the layer is removed before the focus
    // goes back.
    return { layer, giveBack: [release, () => layer.remove(), restoreFocus] }
  }

  private choose(item: UiMenuItem): void {
    // The use ends first, so the keyboard and the focus are back where they were when the command
    // runs.
    this.leave()
    this.activate(item.key)
  }

  private draw(): void {
    // An element outside the document can't be shown as a popover; toggling it would throw.
    if (!this.element.isConnected) return
    const inFullScreen = this.fullScreen || document.fullscreenElement !== null
    const hasPlace = this.visible && !inFullScreen && this.items.length > 0
    const height = hasPlace ? `${barHeight}px` : '0px'
    // The height covers only the bar's lasting place. When the bar appears in full screen for a
    // use, this stays 0px and the page isn't told to make room.
    document.documentElement.style.setProperty('--shell-menu-bar-height', height)

    // The focused title is about to be replaced. Its key is kept so that the new element can take
    // the focus.
    const focused = [...this.titles].find(([, title]) => title.matches(':focus'))?.[0]
    this.titles.clear()
    for (const { key, label, enabled } of this.items) {
      const title = make(
        'div',
        {
          class: 'title',
          role: 'menuitem',
          tabindex: -1,
          'aria-label': parseLabel(label).text,
          'aria-haspopup': 'menu',
          'aria-disabled': enabled ? undefined : 'true',
        },
        ...labelNodes(label),
      )
      this.titles.set(key, title)
    }
    this.element.replaceChildren(...this.titles.values())
    this.markOpen()
    if (focused) this.titles.get(focused)?.focus()
    // A bar that is hidden or has no place in full screen still shows during a use.
    this.element.togglePopover(hasPlace || this.use !== undefined)
  }

  private markOpen(): void {
    const open = this.use?.layer.isOpen ? this.current : undefined
    for (const [key, title] of this.titles) title.ariaExpanded = String(key === open)
  }

  private item(key: string | undefined): UiMenuItem | undefined {
    return this.items.find((item) => item.key === key)
  }

  private itemAt(target: EventTarget | null): UiMenuItem | undefined {
    return this.items.find(({ key }) => target instanceof Node && this.titles.get(key)?.contains(target))
  }

  private onPointerDown(event: PointerEvent): void {
    event.preventDefault()
    if (event.button === 0) this.toggle(this.itemAt(event.target))
  }

  private onPointerMove(event: PointerEvent): void {
    const item = this.use?.layer.isOpen ? this.itemAt(event.target) : undefined
    // Once a menu is open, moving over another title opens that one without a click. The key
    // comparison keeps movement within one title from opening its menu again.
    if (item && item.key !== this.current) this.goTo(item, true, false)
  }

  private toggle(item: UiMenuItem | undefined): void {
    // A press on the title of the open menu closes it, and so does a press on the bar beside the
    // titles.
    if (!item || (this.use?.layer.isOpen && item.key === this.current)) this.leave()
    else this.goTo(item, true, false)
  }
}
