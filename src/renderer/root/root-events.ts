/*
 * Binds what happens in the main process and in the window to the objects that act on it. Each
 * handler passes its event on to a method of one of these objects, to a store action or to a
 * message, or sets fields of the shared `dialogs` object. `rootEvents` keeps no state of its own:
 * it builds a list, and what the handlers change lies in the store, in `dialogs` and in the
 * objects given to it. Two entries subscribe to no event but start the player's and the quality
 * choice's own following of route and library.
 */
import { i18n } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import { openLink } from '@/renderer/business/remote/open-link'
import { sendToMain } from '@/renderer/business/remote/RemoteService'
import { Events } from '@/renderer/events'
import type { WindowStore } from '@/renderer/store/tables'
import { escapeMarkup } from '@/renderer/utils/markup'
import { on, type Subscription } from '@/renderer/utils/subscriptions'
import { announceDownloadedUpdate } from './announcements'
import type { DeepLinks } from './DeepLinks'
import type { RootDialogs } from './dialogs'
import { DigitalCopyBackupService } from './DigitalCopyBackupService'
import type { LibraryRefresh } from './LibraryRefresh'
import { alertOnce, showDeveloperPopin } from './messages'
import type { PlayerHost } from './PlayerHost'
import type { QualityChoice } from './QualityChoice'

/**
 * The handlers write to `dialogs` in place, so the caller must hand over the very object that its
 * screen reads; a copy would change unseen.
 */
export interface RootParts {
  store: WindowStore
  dialogs: RootDialogs
  library: LibraryRefresh
  player: PlayerHost
  quality: QualityChoice
  links: DeepLinks
}

/** What the window does at the events that concern all of it, from the main process and from its own parts. */
export function rootEvents({ store, dialogs, library, player, quality, links }: RootParts): Subscription[] {
  // An entry is a function that begins a subscription once it is called. `followRoute` and
  // `followLibrary` are therefore wrapped in arrows: called here directly, they would start while
  // the list is still being built.
  return [
    on(IPCEvents.APP_READY, () => library.onAppReady()),
    on(IPCEvents.REFRESH_CONTENT, () => library.onRefreshContentMenu()),
    on(IPCEvents.WIDEVINE_READY, () => library.onWidevineReady()),
    on(IPCEvents.WIDEVINE_UPDATED, (version) => library.onWidevineUpdated(version)),
    on(Events.REFRESH_VIDEO, () => library.onRefreshVideoList()),

    on(IPCEvents.DISCONNECT, () => store.dispatch('Authentication/disconnect')),
    on(IPCEvents.GO_LOGIN, () => store.dispatch('Authentication/goLogin')),
    on(IPCEvents.CONNECTED_MODE, () => library.onGoOnline()),
    on(IPCEvents.OFFLINE_MODE, () => store.dispatch('Authentication/goOffline')),
    on(IPCEvents.USER_LOGIN, async () => {
      // The sign-in window is closed after the login has succeeded. If the dispatch rejects, the
      // next line isn't reached and no close request is sent.
      await store.dispatch('Authentication/loginCurrentUser')
      sendToMain(IPCEvents.CLOSE_AUTH_WINDOW)
    }),
    on(Events.USER_HAVE_BEEN_DISCONNECTED, async () => {
      await alertOnce(i18n.t('ERROR_USER_HAVE_BEEN_DISCONNECTED'))
      // Runs once the promise of the message has resolved, so the user reads why he was signed out
      // before the store acts on it. During a film this also waits for the film's end.
      await store.dispatch('Authentication/lostQuorixCookie')
    }),

    on(Events.PLAYER_DISPLAY, (id) => player.onDisplayPlayer(id)),
    on(Events.PLAYER_CLOSE, (reason) => player.onClosePlayer(reason)),
    on(Events.PLAYER_TOGGLE_FULLSCREEN, () => player.onPlayerToggleFullscreen()),
    on(Events.PLAYER_FULLSCREEN_ENTERED, () => player.onPlayerFullscreenEntered()),
    on(Events.PLAYER_FULLSCREEN_EXITED, () => player.onPlayerFullscreenExited()),
    () => player.followRoute(),

    on(IPCEvents.DEEP_LINK, (link) => links.manageDeepLink(link)),
    on(Events.VIDEO_CHOOSE_QUALITY, (videos) => quality.onChooseQuality(videos)),
    () => quality.followLibrary(),
    on(Events.CONTENTS_SORT_BY, (choice) => store.dispatch('Parameters/sortContent', choice)),
    on(Events.CONTENTS_FILTER_BY, (choice) => store.dispatch('Parameters/filterContent', choice)),

    on(IPCEvents.ABOUT, () => void (dialogs.displayAbout = true)),
    on(IPCEvents.TALVEK_HELP, ({ link }) => openLink(link)),
    on(IPCEvents.LINK_NOT_OPENED, (address) =>
      alertOnce(i18n.t('LINK_NOT_OPENED', { ADDRESS: escapeMarkup(address) }), { overFilm: true }),
    ),
    on(IPCEvents.TALVEK_CGV, ({ url }) => void Object.assign(dialogs, { displayCGU: true, cgvUrl: url })),
    on(IPCEvents.TALVEK_RELEASENOTES, () => void (dialogs.displayReleaseNotes = true)),
    on(IPCEvents.PREFERENCES, (prefsCategory) =>
      Object.assign(dialogs, { displayPrefs: true, prefsCategory }),
    ),
    on(IPCEvents.BACKUP_DIGITAL_COPY, () => DigitalCopyBackupService.getInstance().displayBackup()),
    on(IPCEvents.UPDATE_PROGRESS, (shown, percent) =>
      Object.assign(dialogs, { displayUpdateProgress: shown, updateProgressValue: shown ? percent : 0 }),
    ),
    on(IPCEvents.UPDATE_DOWNLOADED, () => {
      // Leaves the same state as `UPDATE_PROGRESS` with `shown` false: bar hidden, value 0. The
      // bar is gone before the announcement comes.
      Object.assign(dialogs, { displayUpdateProgress: false, updateProgressValue: 0 })
      announceDownloadedUpdate(store)
    }),
    on(IPCEvents.DEV_POPIN, showDeveloperPopin),
    on(Events.TOGGLE_MODAL, (state) => void (dialogs.displayDarkLayerMask = state)),
    on(Events.ERROR, ({ msg, errorCode }) => alertOnce(msg, { errorType: errorCode })),
  ]
}
