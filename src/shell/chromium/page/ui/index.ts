import { browserCommands } from './browser-commands'
import { openContextMenu } from './context-menu'
import { oneAtATime } from './dialog'
import { make } from './dom'
import { showFolderChooser } from './folder-chooser'
import { Keyboard } from './Keyboard'
import { MenuBar } from './MenuBar'
import { MenuKeys } from './MenuKeys'
import { showMessageBox } from './message-box'
import type { Stage } from './stage'
import { createStyleSheet } from './styles'
import type { ShellUi, UiHost } from './types'
import { refuseWheelZoom } from './wheel-zoom'

export type * from './types'

/**
 * Puts the shell's parts into the page. Call it before the page's own scripts run, so that keys come here first;
 * the document may still be empty. The page learns the room that the menu bar takes by the custom property
 * `--shell-menu-bar-height` of the document's root element.
 */
export function createShellUi(host: UiHost): ShellUi {
  const ending = new AbortController()
  const element = make('shell-ui' as 'div')
  const root = element.attachShadow({ mode: 'closed' })
  root.adoptedStyleSheets = [createStyleSheet()]
  keepFromPage(root)

  const keyboard = new Keyboard(
    { onKeyDown: (event) => keys.onKeyDown(event), onKeyUp: (event) => keys.onKeyUp(event) },
    browserCommands(host.system),
  )
  const stage: Stage = {
    system: host.system,
    root,
    keyboard,
    ready: documentRoot(ending.signal).then((parent) => parent.append(element)),
    ended: ending.signal,
  }
  const activate = (key: string) => host.activate(key)
  const bar = new MenuBar(stage, activate)
  const keys = new MenuKeys(host.system, bar, activate)
  const pointer = followPointer(ending.signal)
  const inTurn = oneAtATime()
  keyboard.listen(ending.signal)
  keys.listen(ending.signal)
  refuseWheelZoom(ending.signal)
  // The browser's own context menu reloads the page and opens its tools.
  window.addEventListener('contextmenu', (event) => event.preventDefault(), {
    capture: true,
    signal: ending.signal,
  })

  return {
    setMenu(items = []) {
      bar.setItems(items)
      keys.setItems(items)
    },
    setMenuBarVisible: (visible) => bar.setVisible(visible),
    setFullScreen: (on) => bar.setFullScreen(on),
    messageBox: (options) => inTurn(() => showMessageBox(stage, options)),
    chooseFolder: (startFolder) => inTurn(() => showFolderChooser(stage, host, startFolder)),
    popup: async (entries) => {
      await stage.ready
      // No context menu opens while a dialog covers the page.
      if (root.querySelector('dialog')) return undefined
      return openContextMenu(stage, entries, pointer)
    },
    destroy() {
      ending.abort()
      element.remove()
    },
  }
}

const keptEvents =
  'pointerdown pointerup pointermove mousedown mouseup mousemove click dblclick wheel touchstart touchend ' +
  'focusin focusout input change'

/** Keeps events on the shell's parts from the page's own listeners. */
function keepFromPage(root: ShadowRoot): void {
  for (const name of keptEvents.split(' ')) {
    root.addEventListener(name, (event) => event.stopPropagation(), { passive: true })
  }
}

/** The last place of the pointer, kept up to date. */
function followPointer(signal: AbortSignal): { x: number; y: number } {
  const point = { x: 0, y: 0 }
  const follow = (event: MouseEvent) => {
    point.x = event.clientX
    point.y = event.clientY
  }
  for (const name of ['pointermove', 'pointerdown', 'contextmenu'] as const) {
    window.addEventListener(name, follow, { capture: true, signal })
  }
  return point
}

/** Waits for the document's root element, which may not exist yet when the first scripts run. */
async function documentRoot(signal: AbortSignal): Promise<HTMLElement> {
  if (document.documentElement) return document.documentElement
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (!document.documentElement) return
      observer.disconnect()
      resolve(document.documentElement)
    })
    observer.observe(document, { childList: true })
    signal.addEventListener('abort', () => observer.disconnect())
  })
}
