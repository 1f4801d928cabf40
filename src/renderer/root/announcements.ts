/** Notifications about the application itself, in the header's list. */
import { i18n } from '@/i18n'
import { IPCEvents } from '@/ipcevents'
import { RemoteService, sendToMain } from '@/renderer/business/remote/RemoteService'
import type { WindowStore } from '@/renderer/store/tables'
import { bus } from '@/renderer/utils/bus'
import type { RootDialogs } from './dialogs'

/** In the local storage: the version of the last start. */
const LAST_VERSION = 'lastVersion'

/** Tells once of a new version. */
export function checkUpdated(store: WindowStore, dialogs: RootDialogs): void {
  const version = RemoteService.appVersion ?? ''
  const last = localStorage.getItem(LAST_VERSION)
  localStorage.setItem(LAST_VERSION, version)
  if (!last || last === version) return
  store.commit('Notifications/addNotification', {
    id: 'APPLICATION_UPDATED',
    title: i18n.t('APPLICATION_UPDATED'),
    subtitle: i18n.t('APPLICATION_UPDATED_SUBTITLE'),
    callback: () => void (dialogs.displayReleaseNotes = true),
  })
  bus.$emit(IPCEvents.UPDATE_INSTALLED, version)
}

export function announceDownloadedUpdate(store: WindowStore): void {
  store.commit('Notifications/addNotification', {
    id: 'UPDATE_DOWNLOAED',
    title: i18n.t('UPDATE_DOWNLOADED_NOTIFICATION'),
    keep: true,
    callback: () => sendToMain(IPCEvents.UPDATE_NOTIFICATION_CLICKED),
  })
}
