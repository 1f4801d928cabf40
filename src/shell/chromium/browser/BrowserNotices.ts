import { ICON } from '../window/site'
import type { PageSession } from '../window/PageSession'
import type { Browser } from './Browser'
import type { DevTools } from './devtools'
import { loadExtension, runInWorker } from './extension'

/** The browser takes no drawings, only pictures. */
const picture = `(async () => {
  const drawing = Object.assign(new Image(), { src: '/${ICON}' })
  await drawing.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: 128, height: 128 })
  canvas.getContext('2d').drawImage(drawing, 0, 0, 128, 128)
  return canvas.toDataURL()
})()`

/**
 * Notifications of the browser's. Those of a page would bear its address; those of an extension bear its name, which is
 * the application's.
 */
export class BrowserNotices {
  private worker: Promise<DevTools> | undefined

  constructor(
    private readonly browser: () => Promise<Browser>,
    private readonly folder: () => string,
    private readonly name: string,
  ) {}

  /** `page` is one of the application's own. */
  async show({ devTools }: PageSession, title: string, message: string): Promise<void> {
    const drawing = { expression: picture, awaitPromise: true, returnByValue: true }
    const [worker, { result }] = await Promise.all([
      (this.worker ??= this.load()),
      devTools.send('Runtime.evaluate', drawing),
    ])
    const notice = { type: 'basic', iconUrl: result.value as string, title, message }
    await runInWorker(worker, `chrome.notifications.create(${JSON.stringify(notice)})`)
  }

  /** Once for all: a browser that loads the extension again takes back what that has shown. */
  private async load(): Promise<DevTools> {
    try {
      const worker = await loadExtension(await this.browser(), this.folder(), this.name, 'notifications')
      worker.once('disconnected', () => (this.worker = undefined))
      return worker
    } catch (error) {
      this.worker = undefined
      throw error
    }
  }
}
