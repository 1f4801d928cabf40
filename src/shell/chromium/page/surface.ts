/** The shell's own part of a page: menus and dialogs, keys, links to other applications, the window's size. */
import type { Copyable } from '../../types'
import {
  answerTo,
  type FromSurface,
  type HostOperations,
  type PageSetup,
  type SurfaceOperations,
  type ToSurface,
} from '../protocol'
import { createInputBlocker } from './blocker'
import { createShellUi, type ShellUi } from './ui'
import { OpenCalls, openWire } from './wire'

export function startSurface({ system }: PageSetup): void {
  const calls = new OpenCalls()

  const send = openWire<ToSurface, FromSurface>('surface', (message) => {
    if (message.kind === 'answer') return calls.settle(message.id, message.answer)
    const { id, name, args } = message
    void answerTo(() => perform(ui, setBlocked, name, args)).then((answer) =>
      send({ kind: 'answer', id, answer }),
    )
  })

  function ask<Name extends keyof HostOperations>(name: Name, ...args: Copyable[]) {
    const { id, answered } = calls.add()
    send({ kind: 'call', id, name, args })
    return answered as Promise<ReturnType<HostOperations[Name]>>
  }

  const setBlocked = createInputBlocker(() => send({ kind: 'blocked-input' }))
  const ui = createShellUi({
    system,
    activate: (key) => send({ kind: 'activate', key }),
    places: () => ask('places'),
    listFolder: (path) => ask('listFolder', path ?? null),
    createFolder: (parent, name) => ask('createFolder', parent, name),
  })

  addEventListener('keydown', ({ code }) => send({ kind: 'key-down', code }), { capture: true })
  const sendSize = () => send({ kind: 'resized', width: innerWidth, height: innerHeight })
  addEventListener('resize', sendSize)
  sendSize()
  const sendTouch = () => send({ kind: 'touched' })
  for (const change of ['focus', 'blur'] as const) addEventListener(change, sendTouch)
  document.addEventListener('visibilitychange', sendTouch)
  // The pointer comes back to the page, perhaps from the title bar, where the user has moved the window.
  document.addEventListener('mouseenter', sendTouch)
  // The user may have moved the window a moment before closing it.
  addEventListener('pagehide', () => {
    send({ kind: 'leaving', bounds: { x: screenX, y: screenY, width: outerWidth, height: outerHeight } })
  })
  addEventListener('beforeprint', () => send({ kind: 'printing', isOn: true }))
  addEventListener('afterprint', () => send({ kind: 'printing', isOn: false }))
  watchLinks((address) => send({ kind: 'external-link', address }))
  for (const click of ['click', 'auxclick'] as const) addEventListener(click, keepInWindow, { capture: true })
}

/** With a key or another button held, a click would open the link in a whole browser, or save it to the disk. */
function keepInWindow(event: MouseEvent): void {
  const { button, altKey, ctrlKey, metaKey, shiftKey } = event
  const isPlain = button === 0 && !altKey && !ctrlKey && !metaKey && !shiftKey
  const isOnLink = event.composedPath().some((part) => part instanceof Element && part.matches('a, area'))
  if (isOnLink && !isPlain) event.preventDefault()
}

/** Keeps the browser from asking the user about links such as "ciravel://login". */
function watchLinks(onExternal: (address: string) => void): void {
  const ownSchemes = ['http:', 'https:', 'about:', 'blob:', 'data:', 'javascript:']
  const { navigation } = window as unknown as { navigation: EventTarget }
  navigation.addEventListener('navigate', (event) => {
    const address = (event as Event & { destination: { url: string } }).destination.url
    if (ownSchemes.includes(new URL(address).protocol)) return
    event.preventDefault()
    onExternal(address)
  })
}

function perform(
  ui: ShellUi,
  setBlocked: (blocked: boolean) => void,
  name: keyof SurfaceOperations,
  args: Copyable[],
): unknown {
  const [first] = args as [never]
  switch (name) {
    case 'setMenu':
      return ui.setMenu(first ?? undefined)
    case 'setBlocked':
      return setBlocked(first)
    case 'setMenuBarVisible':
      return ui.setMenuBarVisible(first)
    case 'setFullScreen':
      return ui.setFullScreen(first)
    case 'messageBox':
      return ui.messageBox(first)
    case 'chooseFolder':
      return ui.chooseFolder(first ?? undefined)
    case 'popup':
      return ui.popup(first)
  }
}
