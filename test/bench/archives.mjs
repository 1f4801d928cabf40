/** The application with the library of 5,000 titles in 20 categories, for what is measured on it. */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import puppeteer from 'puppeteer-core'
import { findBrowser } from '../../scripts/find-browser.mjs'
import { homeVariables } from '../../src/shell/chromium/testing/home-variables.mjs'

const root = fileURLToPath(new URL('../..', import.meta.url))
const port = 20000 + (process.pid % 20000)

/**
 * Starts the operator's services and signs their customer in; `withWindow` then starts the application for him.
 * `downloads` is how many titles are on this machine. With `seesNetwork` the browser keeps a copy of all that arrives,
 * which takes time of its own.
 */
export async function openArchives({ downloads = 0, seesNetwork = false } = {}) {
  const home = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))
  const operator = spawn(
    process.execPath,
    [join(root, 'build/operator/operator.js'), '--port=0', `--folder=${home}`, '--fresh'],
    { stdio: ['pipe', 'pipe', 'inherit'] },
  )
  const [line] = await once(createInterface({ input: operator.stdout }), 'line')
  const { address, certificate, spki } = JSON.parse(line)

  mkdirSync(join(home, 'wnx'))
  const shipped = readFileSync(join(root, 'config/config.json'), 'utf8')
  writeFileSync(join(home, 'wnx/config.json'), shipped.replaceAll('https://localhost:8443', address))

  /** Starts the application, works in its main window and ends it. */
  async function withWindow(work) {
    const application = spawn(
      process.execPath,
      [
        join(root, 'build/app/main.js'),
        '--headless',
        `--remote-debugging-port=${port}`,
        '--own-decryption',
        `--ignore-certificate-errors-spki-list=${spki}`,
      ],
      {
        env: {
          CIRAVEL_BROWSER: findBrowser(),
          ...process.env,
          ...homeVariables(home),
          NODE_EXTRA_CA_CERTS: certificate,
        },
        stdio: 'ignore',
      },
    )
    try {
      const browser = await eventually(() =>
        puppeteer.connect({
          browserURL: `http://127.0.0.1:${port}`,
          defaultViewport: null,
          networkEnabled: seesNetwork,
        }),
      )
      const pageAt = (text) =>
        eventually(async () => (await browser.pages()).find((page) => page.url().includes(text)))
      const result = await work(await pageAt('/index.html'), pageAt)
      await browser.disconnect()
      return result
    } finally {
      application.kill()
      await once(application, 'exit')
    }
  }

  async function close() {
    operator.stdin.end()
    await once(operator, 'exit')
    rmSync(home, { recursive: true, force: true, maxRetries: 10 })
  }

  await withWindow(async (page, pageAt) => {
    // Answers the question for consent, then signs on.
    await (await page.waitForSelector('.consent-modal [role=switch] + *')).click()
    await (await page.waitForSelector('.consent-modal button:not(:disabled)')).click()
    await (await page.waitForSelector('.consent-modal .icon-tick_circle ~ button')).click()
    await page.waitForSelector('.consent-modal', { hidden: true })
    await (await page.waitForSelector('.login__actions button')).click()
    await (await (await pageAt('/sso/page')).waitForSelector('button[value=archives]')).click()
    await page.waitForSelector('.card .cover__image')
    if (downloads) await withStore(page, keepTitles, downloads)
  })
  return { address, certificate, withWindow, close }
}

/** Runs the function in the page, with the window's store. */
export async function withStore(page, act, argument) {
  await page.waitForFunction("document.querySelector('#app')?.__vue_app__")
  const store = "document.querySelector('#app').__vue_app__.config.globalProperties.$store"
  return page.evaluate(`(${act})(${store}, ${JSON.stringify(argument)})`)
}

/** Marks so many titles as downloaded; a refresh brings their images. */
async function keepTitles(store, count) {
  const { videos } = store.state.Contents
  const step = Math.floor(videos.length / count)
  for (let place = 0; place < count; place++) {
    const { id } = videos[place * step]
    store.commit('Contents/setOfflineSessionId', { id, sessionId: `download-${place}` })
    await store.dispatch('Contents/setOfflineStatus', { id, status: 'FINISHED' })
  }
  await store.dispatch('Contents/fetchCategories', { offline: false })
  const lacksImages = ({ coverData, bannerData }) => !coverData || !bannerData
  while (store.getters['Contents/getOfflineVideos'].some(lacksImages)) {
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
}

async function eventually(ask) {
  for (const end = Date.now() + 30_000; Date.now() < end; await delay(50)) {
    const answer = await ask().catch(() => undefined)
    if (answer) return answer
  }
  throw new Error(`Not within 30 seconds: ${ask}`)
}

export const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]
