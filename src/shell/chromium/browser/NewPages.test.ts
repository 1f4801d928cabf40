/*
 * Feeds `NewPages` the target events of an imitated browser, then checks which pages it closes and
 * which addresses it reports.
 */
import { expect, test } from 'vitest'
import { Emitter } from '@/emitter'
import type { DevTools } from './devtools'
import { NewPages } from './NewPages'

class FakeBrowser extends Emitter<Record<string, [unknown]>> {
  readonly closed: string[] = []

  /**
   * `NewPages` also sends `Fetch.enable` from its constructor, and calls `catch` on what it gets
   * back, so every command has to return a promise.
   */
  send(command: string, { targetId }: { targetId: string }): Promise<void> {
    if (command === 'Target.closeTarget') this.closed.push(targetId)
    return Promise.resolve()
  }
}

test('pages that nobody asked for are closed, but not the dialogs that the browser draws in a window', async () => {
  const browser = new FakeBrowser()
  const strangers: string[] = []
  const pages = new NewPages(browser as unknown as DevTools, (address) => strangers.push(address))
  const asked = pages.expect('#mark')
  for (const [targetId, url] of Object.entries({
    asked: 'data:text/html,#mark',
    link: 'https://portal.example/',
    opened: 'https://portal.example/opened',
    print: 'chrome://print/',
    tools: 'devtools://devtools/bundled/devtools_app.html',
    settings: 'chrome://settings/printing',
  })) {
    // A target that is not yet a page must leave no trace, or the change that follows would be
    // ignored.
    browser.emit('Target.targetCreated', { targetInfo: { targetId, type: 'other', url: '' } })
    const openerId = targetId === 'opened' ? 'asked' : undefined
    const targetInfo = { targetId, type: 'page', url, openerId }
    // The second, identical event must neither close nor report a page again.
    for (let times = 0; times < 2; times++) browser.emit('Target.targetInfoChanged', { targetInfo })
  }
  expect(await asked).toBe('asked')
  expect(browser.closed).toEqual(['link', 'opened', 'settings'])
  expect(strangers).toEqual(['https://portal.example/', 'chrome://settings/printing'])
})
