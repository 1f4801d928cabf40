/** Runs the built application, headless and in a home folder of its own, and looks into its windows. */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import puppeteer, { type Browser, type Page } from 'puppeteer-core'
import { standardPaths, videosFolder } from '@/shell/chromium/system/paths'
import { homeVariables } from '@/shell/chromium/testing/home-variables.mjs'
import type { SystemKind } from '@/shell/types'

const main = join(import.meta.dirname, '../build/app/main.js')

export interface Application {
  readonly child: ChildProcess
  /** All that the process has printed so far. */
  readonly output: () => string
  /** Waits for the window whose page's address contains the text. */
  page(address: string): Promise<Page>
  pages(): Promise<Page[]>
  /** Ends it as a user's system would; resolves with the exit code or signal. */
  stop(signal?: NodeJS.Signals): Promise<number | NodeJS.Signals | null>
}

export interface TemporaryHome {
  readonly path: string
  /** The user's folder for videos. */
  readonly videos: string
  /** Where the application keeps its own data. */
  readonly userData: string
  remove(): Promise<void>
}

export async function temporaryHome(): Promise<TemporaryHome> {
  const path = await mkdtemp(join(tmpdir(), 'ciravel-home-'))
  const system = process.platform as SystemKind
  const videos = videosFolder(system, process.env, path)
  await mkdir(videos)
  return {
    path,
    videos,
    userData: standardPaths(system, homeVariables(path), 'Ciravel', '').userData,
    remove: () => rm(path, { recursive: true, force: true, maxRetries: 10 }),
  }
}

export async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = server.address()
  server.close()
  await once(server, 'close')
  return typeof address === 'object' && address ? address.port : Promise.reject(new Error('no port'))
}

/** Milliseconds that anything may take on a busy machine. */
const PATIENCE = 60_000

/** Asks again until the answer is there; the last failure is the reason when time is up. */
export async function eventually<T>(
  what: string,
  ask: () => Promise<T | undefined> | T | undefined,
  ms = PATIENCE,
): Promise<T> {
  const end = Date.now() + ms
  let reason: unknown
  while (Date.now() < end) {
    try {
      const answer = await ask()
      if (answer !== undefined) return answer
    } catch (error) {
      reason = error
    }
    await delay(50)
  }
  throw new Error(`${what}: not within ${ms} ms`, { cause: reason })
}

/** Waits until `look` gives this; a failure tells what it gives instead. */
export const becomes = <T>(wanted: T, look: () => Promise<T>): Promise<true> =>
  eventually(JSON.stringify(wanted), async () =>
    JSON.stringify(await look()) === JSON.stringify(wanted) ? true : undefined,
  ).catch(async (error: Error) => {
    throw new Error(`${error.message}, but ${JSON.stringify(await look())}`, { cause: error })
  })

/** A new user is first asked for his consent, in front of everything else. He gives it. */
export async function answerFirstQuestion(window: Page): Promise<void> {
  await (await window.waitForSelector('.consent-modal [role=switch] + *'))!.click()
  await (await window.waitForSelector('.consent-modal button:not(:disabled)'))!.click()
  await (await window.waitForSelector('.consent-modal .icon-tick_circle ~ button'))!.click()
  await window.waitForSelector('.consent-modal', { hidden: true })
}

/** Has the window see its machine lose the network, or get it back; the services stay within reach. */
export async function tellNetwork(window: Page, isThere: boolean): Promise<void> {
  await window.evaluate((value) => {
    if (navigator.onLine === value) return
    Object.defineProperty(navigator, 'onLine', { value, configurable: true })
    dispatchEvent(new Event(value ? 'online' : 'offline'))
  }, isThere)
}

export async function startApplication(
  home: string,
  /** `within` is a command that runs the one given after it. */
  options: { args?: string[]; env?: Record<string, string>; within?: string[] } = {},
): Promise<Application> {
  const port = await freePort()
  const [command = process.execPath, ...args] = [
    ...(options.within ?? []),
    process.execPath,
    main,
    '--headless',
    `--remote-debugging-port=${port}`,
    ...(options.args ?? []),
  ]
  const child = spawn(command, args, {
    env: { ...process.env, ...homeVariables(home), ...options.env },
    // Windows has no signal by which the application would end in good order: there it ends with its channel.
    stdio: ['ignore', 'pipe', 'pipe', process.platform === 'win32' ? 'ipc' : 'ignore'],
  })
  let printed = ''
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (data: Buffer) => (printed += data))

  let browser: Browser | undefined
  const connect = async () => {
    browser ??= await eventually('the browser answers', () => {
      if (child.exitCode !== null) throw new Error(`ended with ${child.exitCode}: ${printed}`)
      return puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null })
    })
    return browser
  }

  return {
    child,
    output: () => printed,
    pages: async () => (await connect()).pages(),
    async page(address) {
      const page = await eventually(`a window with ${address}`, async () =>
        (await (await connect()).pages()).find((each) => each.url().includes(address)),
      )
      page.setDefaultTimeout(PATIENCE)
      return page
    },
    async stop(signal = 'SIGTERM') {
      await browser?.disconnect()
      if (child.exitCode !== null || child.signalCode !== null) return child.exitCode ?? child.signalCode
      if (signal === 'SIGTERM' && child.connected) child.disconnect()
      else child.kill(signal)
      const [code, by] = (await once(child, 'exit')) as [number | null, NodeJS.Signals | null]
      return code ?? by
    },
  }
}
