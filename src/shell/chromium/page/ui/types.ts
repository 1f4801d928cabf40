import type { MessageBoxOptions, SystemKind } from '@/shell/types'

/**
 * What the shell draws inside a page, and what it needs from the main process for it. All data is plain, so
 * that it can travel as JSON.
 */
export interface ShellUi {
  /** Shows a menu model in the menu bar, also while a menu is open; `undefined` takes the bar away. */
  setMenu(items: UiMenuItem[] | undefined): void
  /** Accelerators work either way, and Alt or F10 show a hidden bar while it is in use. */
  setMenuBarVisible(visible: boolean): void
  /**
   * Full screen hides the bar. The page notices full screen by itself, except for its end on a display without a window
   * manager. The latest report counts.
   */
  setFullScreen(on: boolean): void
  /** Resolves with the place of the chosen button. Dialogs asked for at the same time wait in turn. */
  messageBox(options: MessageBoxOptions): Promise<number>
  /** Resolves with the chosen folder, or nothing when the user gave up. */
  chooseFolder(startFolder?: string): Promise<string | undefined>
  /** A context menu at the pointer; resolves with the place of the chosen entry. `null` is a separator. */
  popup(entries: (string | null)[]): Promise<number | undefined>
  destroy(): void
}

export interface UiHost {
  readonly system: SystemKind
  /** The user chose the item with this key, in the menu or by its accelerator. */
  activate(key: string): void
  places(): Promise<FolderPlace[]>
  /** Without a path: the user's own folder. */
  listFolder(path?: string): Promise<FolderListing>
  createFolder(parent: string, name: string): Promise<FolderCreation>
}

export interface UiMenuItem {
  /** Unique in the whole menu, and the same for the same item in the next model. */
  key: string
  /** "&" stands before the letter that chooses the item; "&&" is an "&". */
  label: string
  /** "CmdOrCtrl+Shift+F", "F11", "Alt+Left". */
  accelerator?: string
  enabled: boolean
  /** A tick item when given, also when false. */
  checked?: boolean
  /** `null` is a separator. */
  submenu?: UiMenuEntry[]
}

export type UiMenuEntry = UiMenuItem | null

export interface FolderPlace {
  kind: 'home' | 'videos' | 'disk'
  path: string
  /** A disk's own name; the other kinds are named by the chooser. */
  name?: string
}

export type FolderRefusal = 'missing' | 'refused' | 'not-a-folder' | 'relative' | 'failed'

/** The folders in a folder, without the hidden ones. `parent` is absent at the top of a disk. */
export type FolderListing =
  | { path: string; parent?: string; folders: { name: string; path: string }[] }
  | { path: string; parent?: string; refusal: FolderRefusal }

export type FolderCreation = { path: string } | { refusal: 'exists' | 'bad-name' | 'refused' | 'failed' }
