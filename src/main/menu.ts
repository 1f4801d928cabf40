/**
 * The application menu. Both systems' menus come from one table; a row for one of them alone says so. The menu does
 * not follow the application's state by itself: other parts switch its items by their ids.
 */
import { ContentFilterType, ContentSortType } from '@/constants'
import { i18n, type TextKey } from '@/i18n'
import { IPCEvents, type MainToWindow, type PreferencesSection, type SendToWindow } from '@/ipcevents'
import type { MenuItemTemplate, MenuRole, SystemKind } from '@/shell/types'

/** What the commands act on. */
export interface MenuTargets {
  send: SendToWindow
  checkForUpdate(): void
  enterFullScreen(): void
}

/**
 * One item of the table, with text keys in place of texts and restrictions that `menuTemplate`
 * resolves.
 */
type Row = {
  id?: string
  label: TextKey
  accelerator?: string
  /** Off until another part switches it on. */
  off?: true
  /**
   * Gives the item a tick that starts clear. Without it `checked` stays undefined, and the item is
   * no tick item.
   */
  tick?: true
  /**
   * The rows that name a role have no `does`, so their template carries the role and no click
   * handler.
   */
  role?: MenuRole
  does?: (targets: MenuTargets) => void
  /**
   * The submenu. A row can have `does` as well, as the preferences row shows.
   */
  items?: Entry[]
  /**
   * Left out, the row appears on both kinds of system; "others" means each system but macOS.
   */
  only?: 'macOS' | 'others'
}
/**
 * The required `separator` key is what tells this type from a `Row` when an entry is converted.
 */
type Separator = { separator: true; only?: 'macOS' | 'others' }
type Entry = Row | Separator

/**
 * Binds a channel and its arguments while the table is being built, and gives a function that
 * sends them once the targets are known. The arguments are therefore fixed when the module loads;
 * a value that may change later has to be read inside a `does` of its own, as the help link is.
 * The type parameter ties the arguments to the channel, so a wrong payload does not compile.
 */
const sends =
  <Channel extends keyof MainToWindow>(channel: Channel, ...args: MainToWindow[Channel]) =>
  ({ send }: MenuTargets) =>
    send(channel, ...args)

/**
 * The sections share one channel and differ only in the argument, so the window learns from it
 * which section to show.
 */
const preferences = (id: string, label: TextKey, section: PreferencesSection): Row => ({
  id,
  label,
  does: sends(IPCEvents.PREFERENCES, section),
})
/**
 * The id is made from the value of the constant, so changing that value also changes the id by
 * which other code finds the item. No order is ticked at first, not even the default one.
 */
const sort = (order: ContentSortType, label: TextKey): Row => ({
  id: `sort_by_${order}`,
  label,
  tick: true,
  does: sends(IPCEvents.CONTENTS_SORT_BY, { sort: order }),
})
/**
 * Works like `sort`: the kind "rent" gives the id "filter_by_rent" and sends `{ filter: 'rent' }`.
 */
const filter = (kind: ContentFilterType, label: TextKey): Row => ({
  id: `filter_by_${kind}`,
  label,
  tick: true,
  does: sends(IPCEvents.CONTENTS_FILTER_BY, { filter: kind }),
})

/**
 * Has no `only` of its own: it is spread into two lists, and each copy adds the system on which it
 * belongs there.
 */
const about: Row = { id: 'about', label: 'ABOUT', does: sends(IPCEvents.ABOUT) }

/**
 * Serves both titles of the first menu. The two rows with the id "hide" exclude each other through
 * `only`, so a lookup by that id finds one item on either system, which hides the application on
 * macOS and minimises the window elsewhere.
 */
const applicationItems: Entry[] = [
  { ...about, only: 'macOS' },
  {
    id: 'prefs',
    label: 'MENU_PREFS',
    does: sends(IPCEvents.PREFERENCES),
    items: [
      preferences('prefs_storage', 'PREFS_STORAGE', 'storage'),
      preferences('prefs_audio_video', 'PREFS_AUDIO_VIDEO', 'audioVideo'),
      { ...preferences('prefs_display', 'PREFS_DISPLAY', 'display'), only: 'others' },
      preferences('prefs_play', 'PREFS_PLAY', 'play'),
      preferences('PREFS_CONFIDENTIALITY', 'PREFS_CONFIDENTIALITY', 'consent'),
    ],
  },
  { separator: true },
  { id: 'hide', label: 'HIDE', role: 'hide', only: 'macOS' },
  { id: 'hide', label: 'HIDE', role: 'minimize', only: 'others' },
  { id: 'hideothers', label: 'HIDE_OTHERS', role: 'hide-others', only: 'macOS' },
  { separator: true },
  { id: 'quit', label: 'QUIT', role: 'quit' },
]

/**
 * Shared by both help menus. The last separator has the same restriction as the row after it;
 * otherwise the macOS menu would end in a separator with nothing below.
 */
const helpItems: Entry[] = [
  {
    id: 'talvek_help',
    label: 'TALVEK_HELP',
    // The link is read when the item is chosen, since the configuration says where the operator's pages are.
    does: ({ send }) => send(IPCEvents.TALVEK_HELP, { link: i18n.t('TALVEK_HELP_LINK') }),
  },
  { id: 'update', label: 'UPDATE', does: ({ checkForUpdate }) => checkForUpdate() },
  { id: 'release_notes', label: 'RELEASE_NOTES_MENU', does: sends(IPCEvents.TALVEK_RELEASENOTES) },
  { separator: true },
  // The page reads the document from its own origin.
  { id: 'CGV', label: 'CGV', does: sends(IPCEvents.TALVEK_CGV, { url: `/cgv/${i18n.t('CGV_HTML')}` }) },
  { separator: true, only: 'others' },
  { ...about, only: 'others' },
]

/**
 * The order here is the order in the menu bar. Rows that come in pairs use the same items and
 * differ in title or accelerator; `only` leaves one of each pair, so their ids do not clash.
 */
const menus: Row[] = [
  { label: 'APP_TITLE', only: 'macOS', items: applicationItems },
  { label: 'PLAYER_MENU', only: 'others', items: applicationItems },
  {
    id: 'view',
    label: 'VIEW_MENU',
    items: [
      {
        id: 'refreshcontent',
        label: 'REFRESH_MENU',
        accelerator: 'CmdOrCtrl+R',
        off: true,
        does: sends(IPCEvents.REFRESH_CONTENT),
      },
      { separator: true },
      {
        id: 'sort_by',
        label: 'MENU_SORT_BY',
        items: [
          sort(ContentSortType.DEFAULT, 'MENU_SORT_BY_DEFAULT'),
          sort(ContentSortType.CREATION_DATE, 'MENU_SORT_BY_CREATION_DATE'),
          sort(ContentSortType.DOWNLOAD_DATE, 'MENU_SORT_BY_DOWNLOAD_DATE'),
          sort(ContentSortType.EXPIRATION_DATE, 'MENU_SORT_BY_EXPIRATION_DATE'),
          sort(ContentSortType.ALPHA, 'MENU_SORT_BY_ALPHA'),
        ],
      },
      {
        id: 'filter_by',
        label: 'MENU_FILTER_BY',
        items: [
          filter(ContentFilterType.ALL, 'MENU_FILTER_BY_ALL'),
          filter(ContentFilterType.DIGITAL_COPY, 'MENU_FILTER_BY_DIGITAL_COPY'),
          filter(ContentFilterType.SELL, 'MENU_FILTER_BY_SELL'),
          filter(ContentFilterType.RENT, 'MENU_FILTER_BY_RENT'),
        ],
      },
    ],
  },
  {
    id: 'command',
    label: 'COMMAND_MENU',
    items: [
      { id: 'player_quit', label: 'MENU_PLAYER_QUIT', off: true, does: sends(IPCEvents.QUIT_PLAYER) },
      { label: 'MENU_TOGGLE_FULLSCREEN', role: 'toggle-full-screen', only: 'macOS' },
      {
        id: 'fullscreen_enter',
        label: 'MENU_FULLSCREEN_ENTER',
        off: true,
        // Goes to a target of its own instead of sending the window a message.
        does: ({ enterFullScreen }) => enterFullScreen(),
        only: 'others',
      },
      { id: 'go_to_start', label: 'MENU_GO_TO_START', off: true, does: sends(IPCEvents.GO_TO_START) },
      { id: 'play_pause', label: 'MENU_PLAY_PAUSE', off: true, does: sends(IPCEvents.PLAY_PAUSE) },
      { separator: true },
      {
        id: 'volume_decrease',
        label: 'MENU_VOLUME_DECREASE',
        off: true,
        does: sends(IPCEvents.DECREASE_VOLUME),
      },
      {
        id: 'volume_increase',
        label: 'MENU_VOLUME_INCREASE',
        off: true,
        does: sends(IPCEvents.INCREASE_VOLUME),
      },
      { id: 'player_mute', label: 'MENU_VOLUME_MUTE', off: true, does: sends(IPCEvents.PLAYER_MUTE) },
      { id: 'player_unmute', label: 'MENU_VOLUME_UNMUTE', off: true, does: sends(IPCEvents.PLAYER_UNMUTE) },
    ],
  },
  {
    id: 'myAccount',
    label: 'MY_ACCOUNT_MENU',
    items: [
      { id: 'connect_account', label: 'MENU_CONNECT', does: sends(IPCEvents.GO_LOGIN) },
      {
        id: 'disconnect_account',
        label: 'MENU_DISCONNECT',
        accelerator: 'CmdOrCtrl+Shift+D',
        off: true,
        does: sends(IPCEvents.DISCONNECT),
      },
      {
        id: 'change_account',
        label: 'MENU_CHANGE_ACCOUNT',
        accelerator: 'CmdOrCtrl+Shift+C',
        off: true,
        does: sends(IPCEvents.GO_LOGIN),
      },
      {
        id: 'backup_digital_copy',
        label: 'MENU_BACKUP_DIGITAL_COPY',
        accelerator: 'CmdOrCtrl+Shift+S',
        off: true,
        does: sends(IPCEvents.BACKUP_DIGITAL_COPY),
      },
    ],
  },
  { id: 'help', label: 'HELP', only: 'macOS', items: helpItems },
  { id: 'help', label: 'HELP', accelerator: 'F1', only: 'others', items: helpItems },
]

/** The menu as the shell takes it, for one system. */
export function menuTemplate(system: SystemKind, targets: MenuTargets): MenuItemTemplate[] {
  // Names the rows to leave out, not those to keep, so rows without a restriction need no case of
  // their own.
  const elsewhere = system === 'darwin' ? 'others' : 'macOS'

  // Calls `list` for a submenu, and `list` calls it for each entry, so nested menus pass through
  // the same rules. `list` is declared further down, which works because nothing runs before the
  // last line of the function.
  const item = (entry: Entry): MenuItemTemplate => {
    // Has to come first: a separator has no label to translate, and the check narrows the entry to
    // a `Row` for what follows.
    if ('separator' in entry) return { separator: true }
    // The flags are turned round on the way: a row without `off` is enabled, and `tick: true`
    // becomes `checked: false`, a tick box that starts clear. A row without `does` gets no click
    // handler at all.
    const { id, label, accelerator, role, does, items } = entry
    return {
      id,
      label: i18n.t(label),
      accelerator,
      role,
      enabled: !entry.off,
      checked: entry.tick ? false : undefined,
      click: does && (() => does(targets)),
      submenu: items && list(items),
    }
  }
  // On macOS `elsewhere` is "others": a row for "macOS" and one without `only` both stay, and a
  // row for "others" goes. Filtering comes before converting, so a row that is left out has
  // neither its label translated nor its submenu built.
  const list = (entries: Entry[]) => entries.filter(({ only }) => only !== elsewhere).map(item)

  // Each call makes new template objects and translates the labels at that moment; the table
  // itself is not changed.
  return list(menus)
}
