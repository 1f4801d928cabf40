/** Speaks the browser's DevTools protocol: commands with their answers, and events, of the browser and of its pages. */
import type { Readable, Writable } from 'node:stream'
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import { Emitter } from '@/emitter'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events & { disconnected: [] }

/** The browser, or one of its pages. */
export class DevTools extends Emitter<Events> {
  constructor(
    private readonly pipe: DevToolsPipe,
    readonly sessionId?: string,
  ) {
    super()
  }

  /** Rejects with the browser's reason, or when the other side goes away without an answer. */
  send<Name extends keyof Commands>(
    method: Name,
    ...[params]: Commands[Name]['paramsType']
  ): Promise<Commands[Name]['returnType']> {
    return this.pipe.send(this, method, params) as Promise<Commands[Name]['returnType']>
  }
}

type Message = {
  /** Of the command that is answered. Events have none. */
  id?: number
  result?: unknown
  error?: { message: string }
  method: keyof ProtocolMapping.Events
  params: unknown
  /** The page that it comes from; the browser itself has none. */
  sessionId?: string
}

type Command = {
  to: DevTools
  method: string
  resolve: (result: unknown) => void
  reject: (reason: Error) => void
}

/** The way to the browser's process. Messages end with a zero byte. */
export class DevToolsPipe {
  readonly browser = new DevTools(this)
  private readonly pages = new Map<string, DevTools>()
  private readonly waiting = new Map<number, Command>()
  private lastId = 0
  private unfinished: Buffer[] = []
  private isClosed = false

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    // A pipe that fails also closes.
    output.on('error', () => undefined)
    input.on('error', () => undefined)
    input.on('data', (chunk: Buffer) => this.take(chunk))
    input.on('close', () => {
      this.isClosed = true
      for (const devTools of [...this.pages.values(), this.browser]) this.disconnect(devTools)
    })
  }

  async attach(targetId: string): Promise<DevTools> {
    const { sessionId } = await this.browser.send('Target.attachToTarget', { targetId, flatten: true })
    const page = new DevTools(this, sessionId)
    this.pages.set(sessionId, page)
    return page
  }

  send(to: DevTools, method: string, params: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const { sessionId } = to
      if (this.isClosed || (sessionId && !this.pages.has(sessionId))) return reject(gone(method))
      const id = ++this.lastId
      this.waiting.set(id, { to, method, resolve, reject })
      this.output.write(`${JSON.stringify({ id, sessionId, method, params })}\0`)
    })
  }

  private take(chunk: Buffer): void {
    let start = 0
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...this.unfinished, chunk.subarray(start, end)]).toString()
      this.unfinished = []
      start = end + 1
      // One message per turn, so that the code that awaits an answer runs before the next event arrives.
      setImmediate(() => this.receive(JSON.parse(text) as Message))
    }
    if (start < chunk.length) this.unfinished.push(chunk.subarray(start))
  }

  private receive({ id, result, error, method, params, sessionId }: Message): void {
    if (id === undefined) {
      const from = sessionId === undefined ? this.browser : this.pages.get(sessionId)
      from?.emit(method, ...([params] as Events[typeof method]))
      if (method !== 'Target.detachedFromTarget') return
      const page = this.pages.get((params as { sessionId: string }).sessionId)
      if (page) this.disconnect(page)
      return
    }
    const command = this.waiting.get(id)
    this.waiting.delete(id)
    if (error) command?.reject(new Error(`${command.method}: ${error.message}`))
    else command?.resolve(result)
  }

  private disconnect(devTools: DevTools): void {
    if (devTools.sessionId) this.pages.delete(devTools.sessionId)
    for (const [id, { to, method, reject }] of this.waiting) {
      if (to !== devTools) continue
      this.waiting.delete(id)
      reject(gone(method))
    }
    devTools.emit('disconnected')
  }
}

const gone = (method: string) => new Error(`${method}: the browser has closed this page`)
