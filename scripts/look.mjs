/**
 * Starts the application as a newcomer does, without a display, waits for its main window and takes a picture:
 * `node scripts/look.mjs picture.png`. Fails when the window says nothing or something is left running.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import puppeteer from 'puppeteer-core'
import { homeVariables } from '../src/shell/chromium/testing/home-variables.mjs'

const picture = process.argv[2] ?? 'window.png'
/**
 * Between 20000 and 39999, taken from the process number, so that runs side by side rarely meet:
 * process 45000 gets port 25000.
 */
const port = 20000 + (process.pid % 20000)
const home = await mkdtemp(join(tmpdir(), 'ciravel-look-'))
/**
 * `detached` makes npm the leader of a process group of its own; the signal to the negative
 * process number below needs that group to reach what npm starts.
 */
const application = spawn('npm', ['start', '--', '--headless', `--remote-debugging-port=${port}`], {
  env: { ...process.env, ...homeVariables(home) },
  stdio: ['ignore', 'inherit', 'inherit'],
  detached: true,
})

/** Asks again for at most a minute. */
async function eventually(what, ask) {
  for (const end = Date.now() + 60_000; Date.now() < end; await delay(100)) {
    if (application.exitCode !== null) throw new Error(`the application ended with ${application.exitCode}`)
    // A rejected attempt counts as "not yet", so a connection refused while the browser still
    // starts is tried again.
    const answer = await ask().catch(() => undefined)
    if (answer) return answer
  }
  throw new Error(`${what}: not within a minute`)
}

const answers = () => fetch(`http://127.0.0.1:${port}/json/version`).then((answer) => answer.ok)

/**
 * Kept instead of thrown, so that the application is stopped and its home folder removed after a
 * failure, too.
 */
let failure
try {
  const browser = await eventually('a browser that answers', () =>
    puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null }),
  )
  const page = await eventually('the main window', async () =>
    (await browser.pages()).find((candidate) => candidate.url().endsWith('/index.html')),
  )
  // Gives `false` until the name appears, which makes `eventually` ask again; then the whole text.
  const text = await eventually('a window that says the application’s name', () =>
    page.$eval('#app', (element) => element.innerText.includes('Ciravel') && element.innerText),
  )
  console.log(`The main window says: ${text.replaceAll(/\s+/g, ' ')}`)
  await page.screenshot({ path: picture })
  await browser.disconnect()
} catch (error) {
  failure = error
}

process.kill(-application.pid, 'SIGTERM')
if (application.exitCode === null) await Promise.race([once(application, 'exit'), delay(10_000)])
// Waits about five seconds for the browser's port to fall silent; a refused connection means that
// it is gone.
for (let tries = 0; tries < 50 && (await answers().catch(() => false)); tries++) await delay(100)
if (await answers().catch(() => false))
  failure ??= new Error('the browser is still running after the application ended')
await rm(home, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 })

if (failure) {
  console.error(failure)
  process.exit(1)
}
console.log(`Started, seen and stopped; the picture is ${picture}`)
