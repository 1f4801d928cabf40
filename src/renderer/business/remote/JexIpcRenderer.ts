import { IPCEvents, mainToWindowChannels, type MainToWindow, type RenamedOnBus } from '@/ipcevents'
import { Events } from '@/renderer/events'
import { bus } from '@/renderer/utils/bus'

/** The messages that reach the bus under another name or with other values. */
const translated: {
  [Channel in RenamedOnBus | 'app_ready']: (...values: MainToWindow[Channel]) => void
} = {
  [IPCEvents.CONTENTS_SORT_BY]: (choice) => bus.$emit(Events.CONTENTS_SORT_BY, choice),
  [IPCEvents.CONTENTS_FILTER_BY]: (choice) => bus.$emit(Events.CONTENTS_FILTER_BY, choice),
  [IPCEvents.QUIT_PLAYER]: () => bus.$emit(Events.PLAYER_CLOSE),
  [IPCEvents.GO_TO_START]: () => bus.$emit(Events.PLAYER_GO_TO_START),
  [IPCEvents.GO_TO_END]: () => bus.$emit(Events.PLAYER_GO_TO_END),
  [IPCEvents.PLAY_PAUSE]: () => bus.$emit(Events.PLAYER_TOGGLE_PAUSE),
  [IPCEvents.DECREASE_VOLUME]: () => bus.$emit(Events.PLAYER_DECREASE_VOLUME),
  [IPCEvents.INCREASE_VOLUME]: () => bus.$emit(Events.PLAYER_INCREASE_VOLUME),
  [IPCEvents.PLAYER_MUTE]: () => bus.$emit(Events.PLAYER_MUTE),
  [IPCEvents.PLAYER_UNMUTE]: () => bus.$emit(Events.PLAYER_UNMUTE),
  [IPCEvents.POWER_SUSPEND]: () => bus.$emit(Events.POWER_SUSPEND),
  [IPCEvents.POWER_RESUME]: () => bus.$emit(Events.POWER_RESUME),
  [IPCEvents.APP_READY]: (time) => bus.$emit(IPCEvents.APP_READY, { time }),
}

/** For messages that keep their name and values: in a loop, the compiler can't match the two. */
const untypedBus = bus as unknown as { $emit(name: string, ...values: unknown[]): void }

/**
 * Brings the main process's messages onto the window's bus. Nothing else in the window listens to their channels;
 * what arrives before `init` or after `release` is lost.
 */
export const JexIpcRenderer = {
  init() {
    const handlers = translated as Partial<Record<string, (...values: unknown[]) => void>>
    for (const channel of mainToWindowChannels) {
      window.shell?.on(channel, handlers[channel] ?? ((...values) => untypedBus.$emit(channel, ...values)))
    }
  },

  release() {
    for (const channel of mainToWindowChannels) window.shell?.removeAllListeners(channel)
  },
}
