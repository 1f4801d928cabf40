/** Makes `window.shell`, by which the application's own pages reach the main process. */
import { Emitter } from '@/emitter'
import type { PageShell } from '../../types'
import {
  APP_ORIGIN,
  pack,
  SYNC_PATH,
  unpack,
  type Answer,
  type PageRequest,
  type PageSetup,
  type SyncRequest,
  type ToPage,
} from '../protocol'
import { OpenCalls, openWire, resultOf } from './wire'

export function createPageShell({ system }: PageSetup): void {
  const calls = new OpenCalls()
  const messages = new Emitter<Record<string, unknown[]>>()

  let sent = 0
  const wire = openWire<ToPage, PageRequest>('page', (message) => {
    if (message.kind === 'answer') return calls.settle(message.id, message.answer)
    messages.emit(message.channel, ...unpack(message.args))
  })
  const send = (request: PageRequest) => {
    sent++
    wire(request)
  }
  // This check is no protection: the main process checks the page's origin at every call.
  if (location.origin !== APP_ORIGIN || window !== window.top) return

  const shell = {
    system,
    // The browser draws one on every window.
    hasTitleBar: true,
    // On macOS only the browser itself could keep its windows on top, and it does not.
    canStayOnTop: system !== 'darwin',
    send: (channel, ...args) => send({ kind: 'message', channel, args: pack(args) }),
    sendSync: (channel, ...args) => askSync({ kind: 'message', channel, args: pack(args), after: sent }),
    on: (channel, listener) => messages.on(channel, listener),
    removeAllListeners: (channel) => messages.removeAllListeners(channel),
    call(name, ...args) {
      const { id, answered } = calls.add()
      send({ kind: 'call', id, name, args: pack(args) })
      return answered
    },
    callSync: (name, ...args) => askSync({ kind: 'call', name, args: pack(args), after: sent }),
  } as PageShell
  keepTitleApart((title) => send({ kind: 'title', title }))
  Object.defineProperty(window, 'shell', { value: Object.freeze(shell) })
}

/**
 * The window shows the document's real title, which only the main process sets. Scripts of the page read and write a
 * title of their own instead.
 */
function keepTitleApart(onChange: (title: string) => void): void {
  const browsers = Object.getOwnPropertyDescriptor(Document.prototype, 'title')
  let own: string | undefined
  Object.defineProperty(document, 'title', {
    get: () => own ?? (browsers?.get?.call(document) as string),
    set(title: unknown) {
      own = String(title)
      onChange(own)
    },
  })
}

function askSync(request: SyncRequest): unknown {
  const http = new XMLHttpRequest()
  http.open('POST', SYNC_PATH, false)
  http.send(JSON.stringify(request))
  return resultOf(JSON.parse(http.responseText) as Answer)
}
