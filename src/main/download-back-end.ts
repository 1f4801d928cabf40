import { createPlatform, init, type HarbexBackEnd, type UserSettings } from '@/harbex/harbexIndex'
import type { Copyable, Shell } from '@/shell/types'

/** The download engine's half in the main process. */
export interface DownloadBackEnd {
  /** Returns at once; nothing waits for the fragment server. */
  start(settings: UserSettings): void
  /** Ends the fragment server's process. */
  stop(): void
}

/** Connects the download engine with the windows of the desktop shell. */
export function createDownloadBackEnd(shell: Shell): DownloadBackEnd {
  let backEnd: HarbexBackEnd | undefined
  return {
    start(settings) {
      const platform = createPlatform({
        userData: shell.app.getPath('userData'),
        pageOrigin: shell.pageOrigin,
        windows: () =>
          shell.windows().map((window) => ({
            id: window.id,
            // The engine's messages are plain data; what JSON cannot carry is left out on the way.
            send: (channel, message) => window.send(channel, message as Copyable),
          })),
        onRequest: (channel, listener) =>
          void shell.messages.on(channel, (sender, message) => listener(sender.id, message)),
        resolveProxy: (address) => shell.session.resolveProxy(address),
      })
      backEnd = init(settings, platform)
    },
    stop: () => backEnd?.stop(),
  }
}
