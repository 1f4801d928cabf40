/**
 * Measures how long the application's second start takes to its first window, against a bare window of the same browser
 * with as simple a page. Both open on a screen in memory, and count as there when white text shows on their dark ground.
 * After `node scripts/build.mjs`: `node test/bench/start.mjs <rounds>`
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, openSync, readSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { findBrowser } from '../../scripts/find-browser.mjs'
import { homeVariables } from '../../src/shell/chromium/testing/home-variables.mjs'

if (spawnSync('Xvfb', ['-help']).error) {
  console.error('The measurement needs Xvfb: apt-get install xvfb')
  process.exit(1)
}
const rounds = Number(process.argv[2] ?? 15)
const browser = findBrowser()
const main = fileURLToPath(new URL('../../build/app/main.js', import.meta.url))
const scratch = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))

const DISPLAY = `:${100 + (process.pid % 900)}`
const [width, height] = [1280, 800]
const screen = spawn('Xvfb', [DISPLAY, '-screen', '0', `${width}x${height}x24`, '-fbdir', scratch])
const memory = join(scratch, 'Xvfb_screen0')
while (!existsSync(memory)) await delay(10)
await delay(500)
const picture = openSync(memory, 'r')

/** White pixels in the middle of the screen, where both windows open. */
function whitePixels() {
  const rows = Buffer.alloc(260 * width * 4)
  const top = Buffer.alloc(100)
  readSync(picture, top, 0, top.length, 0)
  // The pixels follow a header, which begins with its own length, and a table of colours.
  const start = top.readUInt32BE(0) + top.readUInt32BE(19 * 4) * 12
  readSync(picture, rows, 0, rows.length, start + 270 * width * 4)
  let white = 0
  for (let at = 0; at < rows.length; at += 4)
    if (Math.min(rows[at], rows[at + 1], rows[at + 2]) > 200) white++
  return white
}

/** Text has few white pixels; a window that has not been drawn yet has many. */
const showsText = () => {
  const white = whitePixels()
  return white > 50 && white < 20_000
}

/** Milliseconds from the start of a program to its text on the screen. */
async function timeToWindow(command, args) {
  while (whitePixels() > 0) await delay(20)
  const start = performance.now()
  const env = { ...process.env, ...homeVariables(join(scratch, 'home')), CIRAVEL_BROWSER: browser, DISPLAY }
  const child = spawn(command, args, { env, stdio: 'ignore', detached: true })
  while (!showsText()) {
    if (child.exitCode !== null) throw new Error(`${command} ended with ${child.exitCode}`)
    await delay(2)
  }
  const time = performance.now() - start
  // Lets the main window open, too, so that the next start finds the profile in good order.
  await delay(2000)
  process.kill(-child.pid, 'SIGTERM')
  if (child.exitCode === null && child.signalCode === null) await once(child, 'exit')
  return time
}

const page = join(scratch, 'page.html')
writeFileSync(
  page,
  '<body style="background: #000; color: #fff; font: 40px/520px sans-serif; text-align: center">Ciravel',
)
const bare = [
  `--user-data-dir=${join(scratch, 'profile')}`,
  `--app=file://${page}`,
  '--window-size=500,500',
  '--window-position=390,150',
  '--no-first-run',
  ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
]
const programs = {
  application: () => timeToWindow(process.execPath, [main]),
  bare: () => timeToWindow(browser, bare),
}
const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

try {
  // The first start, which creates the profile, is not measured.
  for (const run of Object.values(programs)) await run()
  const times = { application: [], bare: [] }
  // In turn, so that other work of the machine slows both down alike.
  for (let round = 0; round < rounds; round++) {
    for (const [name, run] of Object.entries(programs)) times[name].push(await run())
  }
  for (const [name, values] of Object.entries(times)) {
    console.log(
      `${name.padEnd(12)} median ${median(values).toFixed(0)} ms   (${values.map(Math.round).join(' ')})`,
    )
  }
  const ratio = median(times.application) / median(times.bare)
  console.log(`The application's first window takes ${ratio.toFixed(2)} times as long as a bare one`)
} finally {
  screen.kill()
  await once(screen, 'exit')
  rmSync(scratch, { recursive: true, force: true, maxRetries: 10 })
}
