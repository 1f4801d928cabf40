/** The state store of the running window, for what a test wants to see or do without a screen. */
import type { Page } from 'puppeteer-core'
import type { WindowStore } from '@/renderer/store/tables'

/** Runs the function in the page. What it gives must be plain data. */
export async function withStore<Argument, Result>(
  window: Page,
  act: (store: WindowStore, argument: Argument) => Result,
  argument?: Argument,
): Promise<Awaited<Result>> {
  // The page is there before the application in it.
  await window.waitForFunction("document.querySelector('#app')?.__vue_app__")
  const answer: unknown = await window.evaluate(
    `(${act.toString()})(document.querySelector('#app').__vue_app__.config.globalProperties.$store, ${JSON.stringify(argument)})`,
  )
  return answer as Awaited<Result>
}
