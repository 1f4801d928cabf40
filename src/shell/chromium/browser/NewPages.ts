import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import type { DevTools } from './devtools'
import { FORBIDDEN_SCHEME } from './profile'
import { redirectOf } from './redirects'

const PATIENCE_MS = 30_000

/** Pages of the browser that it draws within a window: its developer tools and its print dialog. */
const OWN_PAGES = /^(devtools|chrome):\/\/(devtools|print)\//

/**
 * Watches the pages that open, and closes every one that the shell has not asked for: a link in a new tab, or a
 * command of the browser's own, would open a whole browser with the cookies of the user's sign-on.
 */
export class NewPages {
  /** Who waits for a page, by the end of the page's address. */
  private readonly asked = new Map<string, (targetId: string) => void>()
  private readonly known = new Map<string, 'wanted' | 'unwanted'>()

  /**
   * Create it before sending `Target.setDiscoverTargets`, or it misses the first pages. `onStranger` gets the address
   * of each page that neither the shell nor a page has opened, and that has not been loaded: some links work only once.
   */
  constructor(
    private readonly browser: DevTools,
    private readonly onStranger?: (address: string) => void,
  ) {
    browser.on('Target.targetCreated', ({ targetInfo }) => this.look(targetInfo))
    browser.on('Target.targetInfoChanged', ({ targetInfo }) => this.look(targetInfo))
    browser.on('Target.targetDestroyed', ({ targetId }) => this.known.delete(targetId))
    this.watchDocuments()
  }

  /** Gives the identifier of the page whose address ends with the mark. Ask before it opens. */
  async expect(mark: string): Promise<string> {
    const opened = new Promise<string>((resolve) => this.asked.set(mark, resolve))
    const targetId = await Promise.race([opened, sleep(PATIENCE_MS, undefined, { ref: false })])
    this.asked.delete(mark)
    if (!targetId) throw new Error('The browser opened no window')
    return targetId
  }

  private look({ targetId, type, url, openerId }: Protocol.Target.TargetInfo): void {
    if (type !== 'page' || this.known.has(targetId) || OWN_PAGES.test(url)) return
    // The address of this page comes later, with `Target.targetInfoChanged`.
    if (!url && !openerId) return
    const [, onOpened] = [...this.asked].find(([end]) => url.endsWith(end)) ?? []
    this.known.set(targetId, onOpened ? 'wanted' : 'unwanted')
    if (onOpened) return onOpened(targetId)
    // Closing fails only when the page has already gone.
    this.browser.send('Target.closeTarget', { targetId }).catch(() => undefined)
    if (!openerId) this.onStranger?.(url)
  }

  /** Lets a document be fetched only when its page is to stay. */
  private watchDocuments(): void {
    const { browser, known } = this
    browser.on('Fetch.requestPaused', (paused) => {
      const { requestId, frameId } = paused
      if (known.get(frameId) === 'unwanted') return
      const isForbidden = redirectOf(paused)?.protocol === FORBIDDEN_SCHEME
      const answer = isForbidden
        ? browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
        : browser.send('Fetch.continueRequest', { requestId })
      // Answering fails only when the page has gone.
      answer.catch(() => undefined)
    })
    const patterns = (['Request', 'Response'] as const).map((requestStage) => ({
      resourceType: 'Document' as const,
      requestStage,
    }))
    // Fails only when the browser ends, which its starter sees.
    browser.send('Fetch.enable', { patterns }).catch(() => undefined)
  }
}
