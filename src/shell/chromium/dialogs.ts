import type { Dialogs, MessageBoxOptions, ShellWindow, WindowOptions } from '../types'
import { APP_ORIGIN } from './protocol'
import { EMPTY_PAGE } from './window/site'
import type { ChromiumWindow } from './window/ChromiumWindow'

const BOX_SIZE = { width: 560, height: 380 }

/** What the log says when a box closes without the user's answer although its window stays open. */
const lost = 'A message was not answered:'

interface Surroundings {
  readonly app: { readonly name: string }
  windows(): ChromiumWindow[]
  /** Creates a window that shows only a message box. */
  createBoxWindow(options: WindowOptions): ChromiumWindow
}

export function createDialogs(shell: Surroundings): Dialogs {
  /** Shows a box in a small window of its own, over `parent`, when no open window can show it. */
  async function standAlone(options: MessageBoxOptions, parent?: ShellWindow): Promise<number> {
    const title = options.title ?? shell.app.name
    const window = shell.createBoxWindow({
      ...BOX_SIZE,
      center: true,
      menuBarHidden: true,
      backgroundColor: '#151211',
      title,
      ...(parent && { parent }),
    })
    try {
      await window.load(APP_ORIGIN + EMPTY_PAGE)
      window.setTitle(title)
      return await window.surface.ask('messageBox', options)
    } catch (error) {
      window.report(lost, error)
      return options.buttons.length - 1
    } finally {
      window.destroy()
    }
  }

  const dialogs: Dialogs = {
    async messageBox(window, options) {
      const asked = shell.windows().find(({ id }) => id === window?.id)
      if (!asked?.canAsk) return standAlone(options, asked)
      return asked.surface.ask('messageBox', options).catch((error: unknown) => {
        asked.report(lost, error)
        return options.buttons.length - 1
      })
    },
    async errorBox(title, text) {
      await standAlone({ type: 'error', message: title, detail: text, buttons: ['OK'] })
    },
    chooseFolder: async (window, startFolder) =>
      shell
        .windows()
        .find(({ id }) => id === window.id)
        ?.surface.ask('chooseFolder', startFolder ?? null),
  }
  return dialogs
}
