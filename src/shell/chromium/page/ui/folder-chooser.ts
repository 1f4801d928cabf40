/*
 * Shows a dialog in which the user walks through folders and ends with one path, or with
 * `undefined`. Moves to another folder go through `goTo`, which asks the host for a listing,
 * stores it in `shown` and redraws the list, the path field and the buttons from it. What
 * "Choisir" would return is never stored: `chosenPath` works it out from the typed path, the
 * selected folder and `shown`, so `showChoice` must run after a change to one of these. Host calls
 * that fail become refusals or an empty list, so the dialog stays usable.
 */
import { showDialog } from './dialog'
import type { DialogParts } from './dialog'
import { make } from './dom'
import { FolderList } from './FolderList'
import { icon } from './icons'
import type { Stage } from './stage'
import type { FolderCreation, FolderListing, FolderPlace, FolderRefusal, UiHost } from './types'

/**
 * The `Record` type makes the compiler demand a text for each refusal that the host can give.
 */
const refusals: Record<FolderRefusal, string> = {
  missing: 'Ce dossier n’existe pas.',
  refused: 'Vous n’avez pas le droit d’ouvrir ce dossier.',
  'not-a-folder': 'Ce chemin est celui d’un fichier, pas d’un dossier.',
  relative: 'Saisissez le chemin complet du dossier.',
  failed: 'Ce dossier ne peut pas être lu pour le moment.',
}

const creationRefusals: Record<Extract<FolderCreation, { refusal: string }>['refusal'], string> = {
  exists: 'Ce nom est déjà pris dans ce dossier.',
  'bad-name': 'Un dossier ne peut pas porter ce nom.',
  refused: 'Vous n’avez pas le droit de créer un dossier ici.',
  failed: 'Le dossier n’a pas pu être créé.',
}

const placeNames = { home: 'Dossier personnel', videos: 'Vidéos', disk: 'Disque' }

type FolderHost = Pick<UiHost, 'places' | 'listFolder' | 'createFolder'>

/** Lets the user choose one existing folder. */
export function showFolderChooser(
  stage: Stage,
  host: FolderHost,
  startFolder?: string,
): Promise<string | undefined> {
  const attributes = { class: 'chooser', role: 'dialog' } as const
  return showDialog<string | undefined>(stage, attributes, undefined, (dialog, end) => {
    const chooser = new FolderChooser(host, end)
    dialog.append(...chooser.elements)
    // Not awaited, so that the dialog can open while the first folder is still being read.
    void chooser.start(startFolder)
    return chooser
  })
}

class FolderChooser implements DialogParts {
  private readonly list = new FolderList({
    select: (folder) => {
      // Selecting a folder discards a path that was typed but not opened.
      if (folder && this.shown) this.path.value = this.shown.path
      this.showChoice()
    },
    open: (folder) => void this.goTo(folder.path),
  })
  private readonly up = button({ class: 'icon-only', 'aria-label': 'Dossier parent' }, icon('up'))
  private readonly path = make('input', { 'aria-label': 'Chemin du dossier', spellcheck: 'false' })
  private readonly places = make('nav', { 'aria-label': 'Emplacements' })
  private readonly newName = make('input', { 'aria-label': 'Nom du nouveau dossier', spellcheck: 'false' })
  private readonly newProblem = make('span', { role: 'alert' })
  private readonly create = button({}, 'Créer')
  private readonly newRow = make(
    'div',
    { class: 'new', hidden: true },
    this.newName,
    this.create,
    this.newProblem,
  )
  private readonly newFolder = button({ class: 'quiet' }, icon('add'), 'Nouveau dossier')
  private readonly choice = make('output')
  private readonly cancel = button({}, 'Annuler')
  private readonly choose = button({ class: 'main' }, 'Choisir')

  readonly focus = this.list.element
  /**
   * The order here is also the order in which Tab moves through the controls.
   */
  readonly elements = [
    make('header', {}, make('h2', { id: 'title' }, 'Choisir un dossier')),
    make('div', { class: 'path' }, this.up, this.path),
    make(
      'div',
      { class: 'columns' },
      this.places,
      make('div', { class: 'content' }, this.newRow, this.focus),
    ),
    this.choice,
    make('footer', {}, this.newFolder, this.choose, this.cancel),
  ]

  /** The folder that is shown; nothing before the first answer. */
  private shown: FolderListing | undefined
  /**
   * Number of the latest call to `goTo`, by which an answer that comes too late is recognised.
   */
  private visits = 0

  constructor(
    private readonly host: FolderHost,
    private readonly end: (path: string | undefined) => void,
  ) {
    this.up.addEventListener('click', () => void this.goUp())
    // The button works as a switch: it shows the name row when hidden and hides it when shown.
    this.newFolder.addEventListener('click', () => this.askName(this.newRow.hidden === true))
    this.create.addEventListener('click', () => void this.createFolder())
    this.cancel.addEventListener('click', () => end(undefined))
    this.choose.addEventListener('click', () => void this.finish())
    this.path.addEventListener('input', () => this.showChoice())
  }

  async start(startFolder?: string): Promise<void> {
    // Places and folder load side by side, and either may come first. Both `showPlaces` and `goTo`
    // therefore mark the current place.
    void this.showPlaces()
    await this.goTo(startFolder)
    // If the start folder is gone, show its nearest parent that exists.
    while (this.shown && 'refusal' in this.shown && this.shown.refusal === 'missing' && this.shown.parent) {
      await this.goTo(this.shown.parent)
    }
  }

  onKeyDown(event: KeyboardEvent): void {
    if (this.keyDone(event)) event.preventDefault()
  }

  /**
   * Tells whether the key was used here, in which case `onKeyDown` stops the browser's own action.
   * Alt+ArrowUp works everywhere, so it comes first. The two text fields come before the list so
   * that Backspace and letters still edit text there.
   */
  private keyDone(event: KeyboardEvent): boolean {
    const { key, altKey, repeat } = event
    if (key === 'ArrowUp' && altKey) {
      void this.goUp()
      return true
    }
    if (this.newName.matches(':focus')) {
      // A held Enter is still swallowed but creates nothing, so one long press does not ask for
      // the folder several times.
      if (key === 'Enter' && !repeat) void this.createFolder()
      // Escape in the name field only closes the row. Reporting it as used keeps the browser from
      // acting on it as well.
      if (key === 'Escape') this.askName(false)
      return key === 'Enter' || key === 'Escape'
    }
    if (this.path.matches(':focus')) {
      if (key === 'Enter' && !repeat) void this.goTo(this.path.value).then(() => this.focus.focus())
      return key === 'Enter'
    }
    if (!this.focus.matches(':focus')) return false
    if (key === 'Backspace') {
      void this.goUp()
      return true
    }
    return this.list.onKeyDown(event)
  }

  /**
   * Opens a folder and, if `selectedPath` is given, selects that one in its list. A blank path is
   * passed on as `undefined`, which leaves the choice of folder to the host.
   */
  private async goTo(path?: string, selectedPath?: string): Promise<void> {
    // If visit 1 is still being read when visit 2 starts, `visits` is 2, and the answer to visit 1
    // is dropped below even if it arrives last.
    const visit = ++this.visits
    const wished = path?.trim() || undefined
    const listing = await this.host
      .listFolder(wished)
      .catch((): FolderListing => ({ path: wished ?? '', refusal: 'failed' }))
    // Another folder was asked for while this one was being read.
    if (visit !== this.visits) return
    this.shown = listing
    // Replaces what was typed with the host's form of the path, so `typedPath` is empty again
    // after each visit.
    this.path.value = listing.path
    this.askName(false)
    if ('refusal' in listing) this.list.say(refusals[listing.refusal])
    else if (listing.folders.length === 0) this.list.say('Aucun dossier ici.')
    else this.list.show(listing.folders, selectedPath)
    this.up.disabled = listing.parent === undefined
    this.newFolder.disabled = 'refusal' in listing
    for (const place of this.places.children) {
      place.ariaCurrent = String(place.getAttribute('data-path') === listing.path)
    }
    this.showChoice()
  }

  private async goUp(): Promise<void> {
    const { shown } = this
    // Passing the folder just left keeps it selected in its parent's list.
    if (shown?.parent !== undefined) await this.goTo(shown.parent, shown.path)
  }

  /** A path typed but not yet opened counts before the selected folder. */
  private get typedPath(): string | undefined {
    const typed = this.path.value.trim()
    return typed && typed !== this.shown?.path ? typed : undefined
  }

  /**
   * With "/home" shown and "/home/marie" selected, the choice is "/home/marie". With nothing
   * selected it is "/home" itself, unless that folder was refused.
   */
  private get chosenPath(): string | undefined {
    const shown = this.shown && !('refusal' in this.shown) ? this.shown.path : undefined
    return this.typedPath ?? this.list.selected?.path ?? shown
  }

  private showChoice(): void {
    const path = this.chosenPath
    // `bdi` keeps a path with right-to-left letters from disturbing the order of the text around
    // it.
    this.choice.replaceChildren(...(path ? ['Dossier choisi :', make('b', {}, make('bdi', {}, path))] : []))
    this.choose.disabled = path === undefined
  }

  private async finish(): Promise<void> {
    const path = this.chosenPath
    // A typed path has not been checked yet, so it is opened first. If the host refuses it, the
    // dialog stays open and shows the reason.
    if (this.typedPath) await this.goTo(this.typedPath)
    else if (path) return this.end(path)
    if (this.shown && !('refusal' in this.shown)) this.end(this.shown.path)
  }

  private askName(asked: boolean): void {
    // Must be read before the row is hidden, because a hidden field cannot keep the focus. The
    // list takes it over only if it was in the row, so a visit started elsewhere does not move it.
    const hadFocus = this.newRow.querySelector(':focus') !== null
    this.newRow.hidden = !asked
    this.newProblem.textContent = ''
    if (asked) {
      this.newName.value = 'Nouveau dossier'
      this.newName.focus()
      this.newName.select()
    } else if (hadFocus) {
      this.focus.focus()
    }
  }

  private async createFolder(): Promise<void> {
    // Kept from before the wait, so that the new folder is looked up in the folder where it was
    // created.
    const parent = this.shown?.path
    if (parent === undefined) return
    const created = await this.host
      .createFolder(parent, this.newName.value.trim())
      .catch((): FolderCreation => ({ refusal: 'failed' }))
    if ('refusal' in created) {
      this.newProblem.textContent = creationRefusals[created.refusal]
      this.newName.focus()
    } else {
      // `goTo` also hides the name row and selects the new folder.
      await this.goTo(parent, created.path)
      this.focus.focus()
    }
  }

  private async showPlaces(): Promise<void> {
    const places = await this.host.places().catch((): FolderPlace[] => [])
    this.places.replaceChildren(
      ...places.map(({ kind, path, name }) => {
        const place = button({ 'data-path': path }, icon(kind), make('span', {}, name ?? placeNames[kind]))
        place.ariaCurrent = String(path === this.shown?.path)
        place.addEventListener('click', () => void this.goTo(path))
        return place
      }),
    )
  }
}

/**
 * `type="button"` keeps a press from submitting a form. The class above can use this constant
 * because choosers are made only after the module has run.
 */
const button = (attributes: Record<string, string>, ...children: (Node | string)[]) =>
  make('button', { type: 'button', ...attributes }, ...children)
