import { callShell, callShellSync } from './RemoteService'
import { log } from '@/renderer/utils/log'

/** Switches items of the application menu, which the main process owns. An item that it lacks changes nothing. */
export const MenusUtils = {
  /** With everything below it. */
  enableMenuItem(item: string, enable: boolean): void {
    for (const id of [item, ...itemsOf(item)]) change('menu.setEnabled', id, enable)
  },

  /** Ticks one item of a group, and no other. */
  selectMenuItem(group: string, selectedItem: string): void {
    for (const id of itemsOf(group)) change('menu.setChecked', id, id === selectedItem)
  },
}

function itemsOf(id: string): string[] {
  return callShellSync('menu.item', id)?.items.map((item) => item.id) ?? []
}

function change(operation: 'menu.setEnabled' | 'menu.setChecked', id: string, value: boolean): void {
  callShell(operation, id, value).catch((error: unknown) => log.warn('The menu was not changed: ', id, error))
}
