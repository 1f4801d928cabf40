import { expect, test } from 'vitest'
import { Emitter } from '@/emitter'
import type { DevTools } from './devtools'
import { NewPages } from './NewPages'

class FakeBrowser extends Emitter<Record<string, [unknown]>> {
  readonly closed: string[] = []

  send(_command: string, { targetId }: { targetId: string }): Promise<void> {
    this.closed.push(targetId)
    return Promise.resolve()
  }
}

test('pages that nobody asked for are closed, but not the dialogs that the browser draws in a window', async () => {
  const browser = new FakeBrowser()
  const pages = new NewPages(browser as unknown as DevTools)
  const asked = pages.expect('#mark')
  for (const [targetId, url] of Object.entries({
    asked: 'data:text/html,#mark',
    link: 'https://portal.example/',
    print: 'chrome://print/',
    tools: 'devtools://devtools/bundled/devtools_app.html',
    settings: 'chrome://settings/printing',
  })) {
    browser.emit('Target.targetCreated', { targetInfo: { targetId, type: 'other', url: '' } })
    browser.emit('Target.targetInfoChanged', { targetInfo: { targetId, type: 'page', url } })
  }
  expect(await asked).toBe('asked')
  expect(browser.closed).toEqual(['link', 'settings'])
})
