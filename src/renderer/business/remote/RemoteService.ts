import type { PagePort } from '@/harbex/api/HarbexFrontEnd'
import { IPCEvents, type WindowRequests, type WindowToMain } from '@/ipcevents'
import type { Copyable, PageOperations } from '@/shell/types'

/** Asks the main process, and blocks the page until it answers; `undefined` without a desktop shell. */
const request = <Channel extends keyof WindowRequests>(channel: Channel) =>
  window.shell?.sendSync(channel) as WindowRequests[Channel] | undefined

/** Calls an operation of the desktop shell; rejects where there is none. */
export async function callShell<Name extends keyof PageOperations>(
  name: Name,
  ...args: Parameters<PageOperations[Name]>
): Promise<ReturnType<PageOperations[Name]>> {
  if (!window.shell) throw new Error(`Without a desktop shell there is no ${name}`)
  return window.shell.call(name, ...args)
}

/** Like `callShell`, but blocks the page until the answer is there; `undefined` without a desktop shell. */
export function callShellSync<Name extends keyof PageOperations>(
  name: Name,
  ...args: Parameters<PageOperations[Name]>
): ReturnType<PageOperations[Name]> | undefined {
  return window.shell?.callSync(name, ...args)
}

/** Connects the window's half of the download engine with its half in the main process. */
export function enginePort(): PagePort {
  const { shell } = window
  if (!shell) throw new Error('Without a desktop shell there are no downloads')
  return {
    windowId: shell.callSync('window.id'),
    // The cast is safe: the engine's messages hold nothing that JSON can't carry.
    send: (channel, message) => shell.send(channel, { ...message } as Copyable),
    on: (channel, listener) => void shell.on(channel, listener),
    onUnload: (listener) => window.addEventListener('pagehide', listener),
  }
}

/** Sends a message to the main process, which does not answer. */
export function sendToMain<Channel extends keyof WindowToMain>(
  channel: Channel,
  ...args: WindowToMain[Channel]
): void {
  window.shell?.send(channel, ...args)
}

/**
 * What the page knows of the main process. Nothing is cached: each read asks again, and `config` is a fresh copy, which
 * its reader may change.
 */
export const RemoteService = {
  get system() {
    return window.shell?.system
  },
  /** The system draws a title bar above the page, which then needs none of its own. */
  get hasTitleBar() {
    return window.shell?.hasTitleBar ?? true
  },
  get canStayOnTop() {
    return window.shell?.canStayOnTop ?? true
  },
  get appVersion() {
    return request(IPCEvents.GET_APPVERSION)
  },
  get config() {
    return request(IPCEvents.GET_CONFIG)
  },
  /** Identifies this installation. */
  get jexId() {
    return request(IPCEvents.GET_JEXID)
  },
  /** The previous product generation left downloaded videos on this machine. */
  get JexV1Videos() {
    return request(IPCEvents.GET_JEXV1VIDEOS)
  },
  get widevineUpdated() {
    return request(IPCEvents.GET_WIDEVINEUPDATED)
  },
  get widevineReady() {
    return request(IPCEvents.GET_WIDEVINEREADY)
  },
  get widevineVersion() {
    return request(IPCEvents.GET_WIDEVINEVERSION)
  },
  get wnxFreezed() {
    return request(IPCEvents.GET_FREEZE_WNX)
  },

  /** From the next start on, neither the application nor its decryption module is updated any more. */
  freezeWNX(freeze: boolean) {
    sendToMain(IPCEvents.FREEZE_WNX, freeze)
  },
  disableUpdate(disable: boolean) {
    sendToMain(IPCEvents.DISABLE_UPDATE, disable)
  },
  checkForUpdate() {
    sendToMain(IPCEvents.CHECK_FOR_UPDATE)
  },
  setNetworkOnline(online: boolean) {
    sendToMain(IPCEvents.NETWORK_CONNECTION_STATE, online)
  },
}
