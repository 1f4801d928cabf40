/**
 * Measures how long the application needs, right after its start, to read a library of 5,000 titles in 20 categories and
 * to show it, against `curl` fetching the same answers from the same operator, six at a time as a browser does.
 * After `node scripts/build.mjs`: `node test/bench/catalogue.mjs <rounds>`
 */
import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import puppeteer from 'puppeteer-core'
import { findBrowser } from '../../scripts/find-browser.mjs'

const rounds = Number(process.argv[2] ?? 11)
const root = fileURLToPath(new URL('../..', import.meta.url))
const home = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))
const port = 20000 + (process.pid % 20000)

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
      `--ignore-certificate-errors-spki-list=${spki}`,
    ],
    {
      env: {
        CIRAVEL_BROWSER: findBrowser(),
        ...process.env,
        HOME: home,
        XDG_CONFIG_HOME: '',
        NODE_EXTRA_CA_CERTS: certificate,
      },
      stdio: 'ignore',
    },
  )
  try {
    const browser = await eventually(() =>
      puppeteer.connect({ browserURL: `http://127.0.0.1:${port}`, defaultViewport: null }),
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

async function eventually(ask) {
  for (const end = Date.now() + 30_000; Date.now() < end; await delay(50)) {
    const answer = await ask().catch(() => undefined)
    if (answer) return answer
  }
  throw new Error(`Not within 30 seconds: ${ask}`)
}

const curl = (...args) =>
  promisify(execFile)('curl', ['--silent', '--cacert', certificate, ...args], { maxBuffer: 1e9 })

async function timed(work) {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** From the first request for the library until its posters are asked for. */
async function firstLibrary(page) {
  const time = await page.waitForFunction(() => {
    const requests = performance.getEntriesByType('resource')
    const startOf = (part) => requests.find(({ name }) => name.includes(part))?.startTime
    return startOf('/images/covers/') - startOf('/my-videos/') || undefined
  })
  return time.jsonValue()
}

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

try {
  await withWindow(async (page, pageAt) => {
    await (await page.waitForSelector('.start__actions button')).click()
    await (await (await pageAt('/sso/page')).waitForSelector('button[value=archives]')).click()
    await page.waitForSelector('.start__wall img')
  })

  const journal = JSON.parse((await curl(`${address}/control/journal`)).stdout)
  const asked = journal.filter(({ address }) => address.includes('/my-videos/'))
  const token = `tv_token: ${asked.at(-1).headers.tv_token}`
  const [catalogue, ...others] = asked.map(({ address: path }) => address + path)
  const articles = others.pop()
  const fetchAll = async () => {
    for (const group of [[catalogue], others, [articles]]) {
      const targets = group.flatMap((target) => ['--output', '/dev/null', target])
      await curl('--parallel', '--parallel-max', '6', '--header', token, ...targets)
    }
  }

  // In turn, so that what else the machine does meets them alike.
  const times = { application: [], curl: [] }
  for (let round = 0; round < rounds; round++) {
    times.application.push(await withWindow(firstLibrary))
    times.curl.push(await timed(fetchAll))
  }
  for (const [name, values] of Object.entries(times)) {
    const all = values.map((value) => value.toFixed(0)).join(' ')
    console.log(`${name.padEnd(12)} median ${median(values).toFixed(0)} ms   (${all})`)
  }
  const ratio = median(times.application) / median(times.curl)
  console.log(`the application takes ${ratio.toFixed(2)} times as long as curl`)
} finally {
  operator.stdin.end()
  await once(operator, 'exit')
  rmSync(home, { recursive: true, force: true, maxRetries: 10 })
}
