/*
 * Carries a method call from the test through the page's shell bridge to the engine, and settles
 * with the one reply that bears the call's id. The arguments travel as the JSON of an object keyed
 * by position: askEngine(page, 'info', '..') sends {"0":".."}.
 */
import type { Page } from 'puppeteer-core'

/** Asks the download engine, as a page of the application does. Rejects with the engine's error. */
export async function askEngine<Result>(page: Page, method: string, ...args: unknown[]): Promise<Result> {
  const result = await page.evaluate(
    (name, text) =>
      new Promise<unknown>((resolve, reject) => {
        const shell = window.shell!
        const promiseId = `${name}-${performance.now()}`
        // Listens before it sends, so that no reply can come too early; replies to other calls are
        // passed over by their id.
        shell.on('harbexFrontEnd', (message) => {
          const reply = message as { promiseId?: string; status: string; result: unknown; error: unknown }
          if (reply.promiseId !== promiseId) return
          if (reply.status === 'OK') resolve(reply.result)
          else reject(new Error(JSON.stringify(reply.error)))
        })
        const windowId = shell.callSync('window.id')
        shell.send('harbexBackEnd', { promiseId, method: `downloads.${name}`, windowId, args: text })
      }),
    method,
    JSON.stringify({ ...args }),
  )
  return result as Result
}
