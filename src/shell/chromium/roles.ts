/*
 * Turns a menu role into calls on the application, the given window or the shell's list of
 * windows, fetched at the moment of the command.
 */
import type { MenuRole } from '../types'
import type { ChromiumWindow } from './window/ChromiumWindow'

/** What the standard commands of a menu do. */
export function runRole(
  role: MenuRole,
  shell: { app: { quit(): void }; windows(): ChromiumWindow[] },
  window: ChromiumWindow,
): void {
  switch (role) {
    case 'quit':
      return shell.app.quit()
    case 'minimize':
      return window.minimize()
    case 'hide':
      return shell.windows().forEach((each) => each.minimize())
    case 'hide-others':
      // Leaves the window that was passed in untouched.
      return shell.windows().forEach((each) => each !== window && each.minimize())
    case 'toggle-full-screen':
      return window.setFullScreen(!window.isFullScreen())
  }
}
