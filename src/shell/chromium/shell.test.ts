/*
 * Sends a message from the shell to a page and waits for the page's reply. The page's listener
 * returns the arguments it got and adds the result of a synchronous request, so one comparison
 * covers both directions.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ShellWindow } from '../types'
import { startTestApplication, type TestApplication } from './testing'

const page = (script: string) => ({
  'index.html': `<!doctype html><title>Page</title><body><script src="/page.js"></script>`,
  'page.js': script,
})

let application: TestApplication
let window: ShellWindow

beforeAll(async () => {
  application = await startTestApplication(
    page(`
      shell.on('question', (...args) => shell.send('answer', ...args, shell.sendSync('sum', 1, 2)))
      shell.on('run', async (code) => {
        try { shell.send('ran', await (0, eval)(code)) } catch (error) { shell.send('failed', String(error)) }
      })
    `),
  )
  window = application.shell.createWindow({ width: 800, height: 600, pageShell: true })
  await window.load('/index.html')
}, 30_000)

afterAll(() => application.end())

test('messages travel both ways, and the page can stand still for an answer', async () => {
  const { messages } = application.shell
  // The handler must stand before the question goes out, because the page asks for the sum while
  // it answers: 1 + 2 gives the 3 at the end.
  messages.handleSync('sum', (_, one, other) => Number(one) + Number(other))
  const answer = new Promise((resolve) =>
    messages.on('answer', (sender, ...args) => resolve([sender.id, ...args])),
  )
  window.send('question', 'text', undefined, { deep: [1, null] })
  expect(await answer).toEqual([window.id, 'text', undefined, { deep: [1, null] }, 3])
})
