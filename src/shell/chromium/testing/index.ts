/** A shell of a small application with its own home folder, for the tests. */
import { copyFile, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import type { Shell, ShellWindow, SystemKind } from '../../types'
import { createShell } from '..'
import type { ChromiumWindow } from '../window/ChromiumWindow'
import { homeVariables } from './home-variables.mjs'

export interface TestApplication {
  home: string
  folder: string
  shell: Shell
  end(): Promise<void>
}

export async function startTestApplication(
  pages: Record<string, string>,
  given: { home?: string; system?: SystemKind; environment?: NodeJS.ProcessEnv } = {},
): Promise<TestApplication> {
  // A home that the caller gives can serve several starts one after the other, and `end` leaves it
  // in place.
  const home = given.home ?? (await mkdtemp(join(tmpdir(), 'shell-home-')))
  const folder = join(home, 'application')
  await mkdir(folder, { recursive: true })
  // The script is looked for under the working directory and must have been built before.
  await copyFile(resolve('build/app/shell-page.js'), join(folder, 'shell-page.js'))
  // The pages come last, so a test can replace package.json with its own.
  const files = { 'package.json': JSON.stringify({ productName: 'Fixture', version: '1.2.3' }), ...pages }
  for (const [name, text] of Object.entries(files)) await writeFile(join(folder, name), text)

  let onExit: () => void = () => undefined
  // The shell gets this in place of a real exit, which would end the test process. The promise
  // sets `onExit` at once, before the shell is created.
  const exited = new Promise<void>((resolve) => (onExit = resolve))
  const shell = await createShell({
    folder,
    argv: ['--headless'],
    environment: { ...process.env, ...homeVariables(home), ...given.environment },
    exit: () => onExit(),
    ...(given.system && { system: given.system }),
  })
  return {
    home,
    folder,
    shell,
    // The folder goes only after the shell has reported its exit.
    async end() {
      shell.app.exit(0)
      await exited
      if (!given.home) await rm(home, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** Runs a script among the page's own, as if the user had clicked, and gives what it results in. */
export async function runInPage(window: ShellWindow, expression: string): Promise<unknown> {
  const { page } = window as ChromiumWindow
  // A promise is awaited and its result copied, so the expression must give something that JSON
  // can hold.
  const answer = await page?.devTools.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  })
  if (answer?.exceptionDetails) throw new Error(answer.exceptionDetails.exception?.description)
  return answer?.result.value
}

/** Presses a key as the user does. */
export async function press(window: ShellWindow, key: string, modifier?: 'ctrl'): Promise<void> {
  const { page } = window as ChromiumWindow
  // Letters are given in upper case: "A" becomes the code KeyA, the key "a" and the virtual key
  // code 65.
  const code = key.length === 1 ? `Key${key}` : key
  const windowsVirtualKeyCode = { Escape: 27, Enter: 13 }[key] ?? key.charCodeAt(0)
  // In the protocol, 2 is the bit for Ctrl.
  const stroke = {
    key: key.length === 1 ? key.toLowerCase() : key,
    code,
    windowsVirtualKeyCode,
    modifiers: modifier ? 2 : 0,
  }
  // Without this text the page would see Enter go down, but no character typed.
  const text = key === 'Enter' ? { text: '\r' } : {}
  // The browser drops the keys of a page that has not the focus.
  await page?.devTools.send('Page.bringToFront')
  // Looks every 10 ms until the document has the focus, then waits for one more frame before any
  // key is sent.
  await runInPage(
    window,
    `new Promise((done) => { const look = () => document.hasFocus() ? requestAnimationFrame(() => done()) : setTimeout(look, 10); look() })`,
  )
  await page?.devTools.send('Input.dispatchKeyEvent', { type: 'keyDown', ...stroke, ...text })
  await page?.devTools.send('Input.dispatchKeyEvent', { type: 'keyUp', ...stroke })
}
