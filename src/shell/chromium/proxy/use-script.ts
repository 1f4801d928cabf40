import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Browser } from '../browser/Browser'
import type { DevTools } from '../browser/devtools'
import { loadProxyScript } from './load-script'

const manifest = {
  manifest_version: 3,
  name: 'Proxy settings',
  version: '1',
  permissions: ['proxy'],
  background: { service_worker: 'worker.js' },
}

/** Only an extension can change the proxy of a running browser, so it gets a small one that does nothing else. */
export async function useProxyScript(browser: Browser, folder: string, address: string): Promise<void> {
  const script = await loadProxyScript(address)
  await mkdir(folder, { recursive: true })
  await writeFile(join(folder, 'manifest.json'), JSON.stringify(manifest))
  await writeFile(join(folder, 'worker.js'), '')
  const { id } = await browser.connection.send('Extensions.loadUnpacked', { path: folder })
  const worker = await workerOf(browser, id)
  const value = { mode: 'pac_script', pacScript: { data: script } }
  const { exceptionDetails } = await worker.send('Runtime.evaluate', {
    expression: `chrome.proxy.settings.set({ value: ${JSON.stringify(value)} })`,
    awaitPromise: true,
  })
  await browser.connection.send('Target.detachFromTarget', { sessionId: worker.sessionId })
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
}

/** Waits until the extension's worker has `chrome.proxy`, which comes a moment after the worker. */
async function workerOf(browser: Browser, id: string): Promise<DevTools> {
  let worker: DevTools | undefined
  for (let tries = 0; tries < 100; tries++) {
    const { targetInfos } = await browser.connection.send('Target.getTargets')
    const target = targetInfos.find(({ url }) => url.startsWith(`chrome-extension://${id}/`))
    worker ??= target && (await browser.attach(target.targetId))
    const answer = await worker?.send('Runtime.evaluate', { expression: 'Boolean(globalThis.chrome?.proxy)' })
    if (worker && answer?.result.value) return worker
    await sleep(50)
  }
  throw new Error('The browser does not take proxy settings')
}
