/** The whole engine without a desktop shell: a back end, a page on the other end of a wire, the real fragment server. */
import { fork } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { Worker } from 'node:worker_threads'
import { HarbexFrontEnd, type PagePort, type Persistent } from '../api/HarbexFrontEnd'
import { createPlatform, init, type Platform, type UserSettings } from '../harbexIndex'
import { buildScript } from './build-script'

export const PAGE_ORIGIN = 'https://app.ciravel.localhost'

let builtScripts: Promise<string[]> | undefined

/** Ports that no other test's engine takes at the same time. */
const firstPort = 10_000 + (process.pid % 20_000)

/** Small pauses, so that tests of retries are quick. */
const quick: Partial<UserSettings> = {
  offlineContentPortStart: firstPort,
  maxOfflineContentPortRange: firstPort + 20,
  useHeadRequests: false,
  noCache: true,
  stopOnError: true,
  times: { RETRY_TIMEOUT: 20 },
  MAX_ERRORS_DOWNLOAD_RETRY: 2,
  MAX_INTERNET_ERRORS_DOWNLOAD_CHUNK_RETRY: 4,
}

export async function startEngine({
  folder,
  settings = {},
  persistent,
  parts = {},
}: {
  /** Of an earlier run, to see what a restart finds. */
  folder?: string
  settings?: Partial<UserSettings>
  persistent?: Persistent
  parts?: Partial<Platform>
} = {}) {
  builtScripts ??= Promise.all(
    ['server/startServer.ts', 'reader/startReader.ts', 'transfer/startWriter.ts'].map(buildScript),
  )
  const [server = '', reader = '', writer = ''] = await builtScripts
  const userData = folder ?? (await mkdtemp(path.join(tmpdir(), 'harbex-')))
  const wire = createWire()
  const backEnd = init(
    { ...quick, ...settings },
    createPlatform({
      userData,
      pageOrigin: PAGE_ORIGIN,
      resolveProxy: async () => 'DIRECT',
      startServer: () => fork(server, [], { execArgv: [] }),
      startReader: () => new Worker(reader, { execArgv: [] }),
      startWriter: () => new Worker(writer, { execArgv: [] }),
      ...wire.platform,
      ...parts,
    }),
  )
  const page = wire.openPage()
  return {
    backEnd,
    page,
    openPage: wire.openPage,
    /** What was said on the wire, in both directions. */
    messages: wire.messages,
    userData,
    frontEnd: new HarbexFrontEnd(page, persistent),
    downloadsFolder: path.join(userData, 'public', 'movies'),
    stop: () => backEnd.stop(),
    async end() {
      backEnd.stop()
      for (const id of backEnd.downloadsController.storage.getKeys()) {
        await backEnd.downloadsController.stop(id).catch(() => undefined)
      }
      await rm(userData, { recursive: true, force: true })
    },
  }
}

/** Carries messages as a shell does: later, and as copies. */
function createWire() {
  type Listener = (message: unknown) => void
  const messages: unknown[] = []
  const pages: { id: number; listener?: Listener; unload?: () => void }[] = []
  let backEnd: ((senderId: number, message: unknown) => void) | undefined
  const deliver = (message: unknown, to: Listener | undefined) => {
    const copy: unknown = JSON.parse(JSON.stringify(message))
    messages.push(copy)
    setImmediate(() => to?.(copy))
  }
  return {
    messages,
    platform: {
      windows: () =>
        pages.map((page) => ({
          id: page.id,
          send: (_channel: string, message: unknown) => deliver(message, page.listener),
        })),
      onRequest: (_channel: string, listener: typeof backEnd) => void (backEnd = listener),
    },
    openPage(): PagePort & { leave(): void } {
      const page: (typeof pages)[number] = { id: pages.length + 1 }
      pages.push(page)
      return {
        windowId: page.id,
        send: (_channel, message) => deliver(message, (copy) => backEnd?.(page.id, copy)),
        on: (_channel, listener) => (page.listener = listener),
        onUnload: (listener) => (page.unload = listener),
        leave: () => page.unload?.(),
      }
    },
  }
}
