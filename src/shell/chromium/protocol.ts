/** What the shell's script in a page and the main process say to each other. */
import type { Bounds, Copyable, MessageBoxOptions, SystemKind } from '../types'
import type { FolderCreation, FolderListing, FolderPlace, UiMenuItem } from './page/ui/types'

/** The address of the application's own pages. Nothing listens there: the shell answers the requests itself. */
export const APP_ORIGIN = 'https://app.ciravel.localhost'
/** Synchronous requests of a page go to this path. */
export const SYNC_PATH = '/.shell/request'
/** A proxy script's page asks here, synchronously too, for the IP address of the host after the question mark. */
export const NAME_SERVICE = 'https://names.invalid/?'

/**
 * The shell's script runs twice in a page: among the page's own scripts it makes `window.shell`; in a world that
 * the browser keeps apart from them it draws menus and dialogs and watches keys and links.
 */
export type World = 'page' | 'surface'
export const SURFACE_WORLD = 'shell-surface'

/** For the page in which a proxy auto-config script runs: it gets the functions that such a script may call. */
export interface ProxySetup {
  world: 'proxy'
  /** This machine's IP address. */
  ownAddress: string
}

/** Functions by which each world sends to the main process, and by which it receives. */
export const SENDER = { page: '__shellSendFromPage', surface: '__shellSendFromSurface' }
export const RECEIVER = '__shellReceive'

/** The stand-in for Widevine. */
export interface DecryptionModule {
  version: string
  /** For browsers alone whose own Widevine keeps no licences. */
  isSpare: boolean
}

/** The constant `shellSetup`, which stands in front of the script. */
export interface PageSetup {
  world: World
  system: SystemKind
  /** For the application's own pages; none without one. */
  decryptionModule?: DecryptionModule | undefined
  /** For the application's own pages: what they see of the machine's network, if not the truth. */
  hasNetwork?: boolean | undefined
}

/** Arguments one by one in a wrapper, since JSON has no `undefined`. */
export type Packed = { v?: Copyable }[]

export const pack = (args: readonly unknown[]): Packed =>
  args.map((value) => (value === undefined ? {} : { v: value as Copyable }))

export const unpack = (args: Packed): Copyable[] => args.map((packed) => packed.v)

export type Answer = { v?: Copyable } | { error: { message: string; code?: string } }

/** Does what the other side has asked for; an error becomes the answer, too. */
export async function answerTo(action: () => unknown): Promise<Answer> {
  try {
    return { v: (await action()) as Copyable }
  } catch (error) {
    const { message, code } = error as Error & { code?: unknown }
    return { error: { message, ...(typeof code === 'string' ? { code } : {}) } }
  }
}

export type PageRequest =
  | { kind: 'message'; channel: string; args: Packed }
  /** The page has given itself another title. */
  | { kind: 'title'; title: string }
  /** An operation, answered with `answer` and the same number. */
  | { kind: 'call'; id: number; name: string; args: Packed }

/** `after` is the number of requests that the document has sent before without waiting. */
export type SyncRequest = { after: number } & (
  { kind: 'message'; channel: string; args: Packed } | { kind: 'call'; name: string; args: Packed }
)

export type ToPage =
  { kind: 'message'; channel: string; args: Packed } | { kind: 'answer'; id: number; answer: Answer }

/** What the surface can be asked for; the result comes back as `answer`. */
export type SurfaceOperations = {
  setMenu: (items: UiMenuItem[] | null) => void
  setMenuBarVisible: (visible: boolean) => void
  setFullScreen: (on: boolean) => void
  setBlocked: (blocked: boolean) => void
  messageBox: (options: MessageBoxOptions) => number
  chooseFolder: (startFolder: string | null) => string | undefined
  popup: (entries: (string | null)[]) => number | undefined
}

/** What the surface asks of the main process. */
export type HostOperations = {
  places: () => FolderPlace[]
  listFolder: (path: string | null) => FolderListing
  createFolder: (parent: string, name: string) => FolderCreation
}

export type FromSurface =
  | { kind: 'key-down'; code: string }
  | { kind: 'resized'; width: number; height: number }
  /** The user has turned to the window or away from it, and can have moved it. */
  | { kind: 'touched' }
  /** The page ends, perhaps with its window. `bounds` is where the window stands. */
  | { kind: 'leaving'; bounds: Bounds }
  /** The page stands still while the user chooses a printer. */
  | { kind: 'printing'; isOn: boolean }
  /** The user has tried to use a page that waits for a modal window. */
  | { kind: 'blocked-input' }
  | { kind: 'activate'; key: string }
  /** The page wants to go to an address that the browser would hand to another application. */
  | { kind: 'external-link'; address: string }
  | { kind: 'call'; id: number; name: keyof HostOperations; args: Copyable[] }
  | { kind: 'answer'; id: number; answer: Answer }

export type ToSurface =
  | { kind: 'call'; id: number; name: keyof SurfaceOperations; args: Copyable[] }
  | { kind: 'answer'; id: number; answer: Answer }
