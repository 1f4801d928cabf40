import { log } from '@/renderer/utils/log'
import { callShell } from './RemoteService'

/**
 * Switches items of the application menu, which the main process owns. Unknown items are ignored. The calls do not
 * block the page: the user would feel that at each change of screen.
 */
export const MenusUtils = {
  /** Also switches the items of its submenu. */
  enableMenuItem(item: string, enable: boolean): void {
    report(callShell('menu.setEnabled', item, enable))
    report(forEachBelow(item, (id) => callShell('menu.setEnabled', id, enable)))
  },

  /** Ticks one item of a group, and no other. */
  selectMenuItem(group: string, selectedItem: string): void {
    report(forEachBelow(group, (id) => callShell('menu.setChecked', id, id === selectedItem)))
  },
}

async function forEachBelow(id: string, change: (id: string) => Promise<void>): Promise<void> {
  const group = await callShell('menu.item', id)
  await Promise.all(group?.items.map((item) => change(item.id)) ?? [])
}

function report(change: Promise<void>): void {
  change.catch((error: unknown) => log.warn('The menu was not changed: ', error))
}
