import { create, resume, start } from './downloads/creation'
import type { Call, Engine } from './downloads/Engine'
import {
  getFolderInfo,
  getList,
  getListWithInfo,
  getOfflineLink,
  info,
  isIntact,
  moveDownloadFolder,
  saveData,
  savePersistent,
  updateDownloadFolder,
} from './downloads/information'
import { remove, removeAll, removeAllUnfinished, removePersistent, stop, stopAll } from './downloads/removal'
import { removeSubscribers, subscribe, unsubscribe } from './downloads/subscriptions'
import type { BackEndOperations, OperationName } from './messages'

/** Answers one request. Rejects with a `LibraryFailure`. */
export type Method<Result = unknown> = (engine: Engine, call: Call, ...args: unknown[]) => Promise<Result>

const downloads: { [Name in OperationName]: Method<ReturnType<BackEndOperations[Name]>> } = {
  create,
  /** Does nothing: the window obtains the licence. The reply shows that the back end runs. */
  createPersistent: async () => undefined,
  getFolderInfo,
  getList,
  getListWithInfo,
  getOfflineLink,
  info,
  isIntact,
  moveDownloadFolder,
  remove,
  removeAll,
  removeAllUnfinished,
  removePersistent,
  resume,
  saveData,
  savePersistent,
  start,
  stop,
  stopAll,
  subscribe,
  unsubscribe,
  updateDownloadFolder,
}

const methods = new Map<string, Method>([
  ...Object.entries(downloads).map(([name, method]) => [`downloads.${name}`, method] as const),
  ['removeSubscribers', removeSubscribers],
])

/** By the name in the request, "downloads.start" for instance. */
export function findMethod(name: string): Method | undefined {
  return methods.get(name)
}
