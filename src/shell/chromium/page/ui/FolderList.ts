/*
 * Shows folders as a list box in which one row can be selected by mouse, by arrow and paging keys
 * or by typing the start of a name. `show` replaces the rows and the selection together, and every
 * later change goes through `select`, which updates the marks for assistive technology, scrolls
 * and tells the owner. The list doesn't listen for keys itself: its owner passes them to
 * `onKeyDown` and learns from the result whether they were used.
 */
import { make } from './dom'
import { icon } from './icons'
import { plain } from './labels'

export interface Folder {
  name: string
  path: string
}

/** Letters typed within this time, in milliseconds, are one word. */
const typingPause = 800

/** The list of folders in the chooser: one can be selected, and opened. */
export class FolderList {
  readonly element = make('div', {
    class: 'folders',
    role: 'listbox',
    tabindex: 0,
    'aria-label': 'Dossiers',
  })
  private folders: Folder[] = []
  private options: HTMLElement[] = []
  /**
   * The place of the selected folder in `folders`, or -1 when none is selected.
   */
  private at = -1
  private typed = ''
  private typedAt = 0

  constructor(
    private readonly events: { select(folder: Folder | undefined): void; open(folder: Folder): void },
  ) {
    // A click beside the rows gives -1, which clears the selection.
    this.element.addEventListener('click', (event) => this.select(this.placeOf(event)))
    this.element.addEventListener('dblclick', (event) => {
      const folder = this.folders[this.placeOf(event)]
      if (folder) this.events.open(folder)
    })
  }

  get selected(): Folder | undefined {
    return this.folders[this.at]
  }

  show(folders: Folder[], selectedPath?: string): void {
    this.folders = folders
    this.options = folders.map(({ name }, place) =>
      make('div', { role: 'option', id: `folder-${place}` }, icon('folder'), make('span', {}, name)),
    )
    this.element.replaceChildren(...this.options)
    this.element.scrollTop = 0
    // A path that is missing or not in the list gives -1, so the owner is told that nothing is
    // selected.
    this.select(folders.findIndex(({ path }) => path === selectedPath))
  }

  /** A sentence in place of the folders. */
  say(sentence: string): void {
    // Emptying the list first also clears the selection. The sentence stays until the next `show`
    // replaces the children.
    this.show([])
    this.element.append(make('p', { role: 'status' }, sentence))
  }

  /** True when the list has acted on the key. */
  onKeyDown(event: KeyboardEvent): boolean {
    if (event.ctrlKey || event.altKey || event.metaKey) return false
    const last = this.folders.length - 1
    // One row less than fits, so that a row of the old view stays visible: 300 pixels with rows of
    // 30 give 10 - 1 = 9. An empty list has no row to measure and divides by 1.
    const page = Math.max(1, Math.floor(this.element.clientHeight / (this.options[0]?.offsetHeight || 1)) - 1)
    const moves: Record<string, number> = {
      ArrowDown: this.at + 1,
      ArrowUp: this.at < 0 ? last : this.at - 1,
      Home: 0,
      End: last,
      PageDown: this.at + page,
      PageUp: this.at - page,
    }
    const place = moves[event.key]
    if (place !== undefined) {
      // Moves stop at the ends: from place 2 of 5 folders, a page of 9 leads to 11, which becomes
      // 4. In an empty list the key counts as used but selects nothing.
      if (last >= 0) this.select(Math.max(0, Math.min(last, place)))
    } else if (event.key === 'Enter') {
      // A held Enter counts once, or it could go on opening whatever is selected in the next
      // folder.
      if (this.selected && !event.repeat) this.events.open(this.selected)
    } else if (event.key.length === 1) {
      this.find(event.key)
    } else {
      return false
    }
    return true
  }

  private select(place: number): void {
    this.at = place
    for (const [at, option] of this.options.entries()) option.ariaSelected = String(at === place)
    const option = this.options[place]
    if (option) this.element.setAttribute('aria-activedescendant', option.id)
    else this.element.removeAttribute('aria-activedescendant')
    option?.scrollIntoView({ block: 'nearest' })
    this.events.select(this.selected)
  }

  private find(letter: string): void {
    const now = performance.now()
    // A letter that comes after the pause starts a new word.
    this.typed = now - this.typedAt < typingPause ? this.typed + plain(letter) : plain(letter)
    this.typedAt = now
    // A first letter selects the next folder that begins with it. Further letters may keep the selected one.
    const start = this.at + (this.typed.length === 1 ? 1 : 0)
    // The search goes round: starting at 3 of 5 folders, it looks at 3, 4, 0, 1, 2. With nothing
    // selected, a first letter starts at -1 + 1 = 0.
    const inTurn = [...this.folders.slice(start), ...this.folders.slice(0, start)]
    const found = inTurn.find(({ name }) => plain(name).startsWith(this.typed))
    if (found) this.select(this.folders.indexOf(found))
  }

  private placeOf(event: Event): number {
    // The event's target may be the icon or the name inside a row, so the row that contains it is
    // looked for.
    return this.options.findIndex((option) => event.target instanceof Node && option.contains(event.target))
  }
}
