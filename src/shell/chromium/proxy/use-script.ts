import type { Browser } from '../browser/Browser'
import { loadExtension, runInWorker } from '../browser/extension'
import { loadProxyScript } from './load-script'

/** Only an extension can change the proxy of a running browser, so it gets a small one that does nothing else. */
export async function useProxyScript(browser: Browser, folder: string, address: string): Promise<void> {
  const script = await loadProxyScript(address)
  const worker = await loadExtension(browser, folder, 'Proxy settings', 'proxy')
  const value = { mode: 'pac_script', pacScript: { data: script } }
  const setting = runInWorker(worker, `chrome.proxy.settings.set({ value: ${JSON.stringify(value)} })`)
  await setting.finally(() =>
    browser.connection.send('Target.detachFromTarget', { sessionId: worker.sessionId }),
  )
}
