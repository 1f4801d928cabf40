import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Browser } from './Browser'
import type { DevTools } from './devtools'

/**
 * Loads a small extension of the browser's, for what the browser lets nobody else do, and gives its worker, which has
 * `chrome[permission]`. The browser shows `name` to the user.
 */
export async function loadExtension(
  browser: Browser,
  folder: string,
  name: string,
  permission: string,
): Promise<DevTools> {
  const manifest = {
    manifest_version: 3,
    name,
    version: '1',
    permissions: [permission],
    background: { service_worker: 'worker.js' },
  }
  await mkdir(folder, { recursive: true })
  await writeFile(join(folder, 'manifest.json'), JSON.stringify(manifest))
  await writeFile(join(folder, 'worker.js'), '')
  const { id } = await browser.connection.send('Extensions.loadUnpacked', { path: folder })

  // The worker comes a moment after the extension, and the interface a moment after the worker.
  let worker: DevTools | undefined
  const expression = `Boolean(globalThis.chrome?.${permission})`
  for (let tries = 0; tries < 100; tries++) {
    const { targetInfos } = await browser.connection.send('Target.getTargets')
    const target = targetInfos.find(({ url }) => url.startsWith(`chrome-extension://${id}/`))
    worker ??= target && (await browser.attach(target.targetId))
    const answer = await worker?.send('Runtime.evaluate', { expression })
    if (worker && answer?.result.value) return worker
    await sleep(50)
  }
  throw new Error(`The browser gives no extension the permission "${permission}"`)
}

/** Rejects when the script fails. */
export async function runInWorker(worker: DevTools, expression: string): Promise<void> {
  const { exceptionDetails } = await worker.send('Runtime.evaluate', { expression, awaitPromise: true })
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
}
