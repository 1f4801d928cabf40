import { vi } from 'vitest'
import { createShellUi } from '../index'
import type { ShellUi, UiHost, UiMenuEntry, UiMenuItem } from '../index'

/** The shell's parts in a page with one text field, for tests. Its shadow root is open, so that tests see in. */
export function openTestPage(host: Partial<UiHost> = {}): {
  ui: ShellUi
  activate: UiHost['activate']
  field: HTMLElement
} {
  const attachShadow = Element.prototype.attachShadow
  vi.spyOn(Element.prototype, 'attachShadow').mockImplementationOnce(function (this: Element) {
    return attachShadow.call(this, { mode: 'open' })
  })
  const activate = vi.fn<UiHost['activate']>()
  const ui = createShellUi({
    system: 'linux',
    activate,
    places: () => Promise.resolve([{ kind: 'home', path: '/home/marie' }]),
    listFolder: () => Promise.reject(new Error('not in this test')),
    createFolder: () => Promise.reject(new Error('not in this test')),
    ...host,
  })
  const field = document.createElement('input')
  document.body.replaceChildren(field)
  field.focus()
  return { ui, activate, field }
}

/** An item whose key is its label without "&". */
export function item(label: string, more: Partial<UiMenuItem> = {}, submenu?: UiMenuEntry[]): UiMenuItem {
  return { key: label.replace('&', ''), label, enabled: true, ...more, ...(submenu && { submenu }) }
}

/** What has the focus, inside the shell's parts too. */
export function focusedText(): string | null | undefined {
  const focused = document.activeElement
  return (focused?.shadowRoot?.activeElement ?? focused)?.textContent
}
