import { IPCEvents } from '@/ipcevents'
import { bus } from '@/renderer/utils/bus'
import { log } from '@/renderer/utils/log'
import { callShell } from './RemoteService'

/** Opens a web address in the system's browser. The window tells the user of a failure. */
export function openLink(address: string): void {
  callShell('app.openExternal', address).catch((error: unknown) => {
    log.warn('The browser did not open: ', error)
    bus.$emit(IPCEvents.LINK_NOT_OPENED, address)
  })
}
