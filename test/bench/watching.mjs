/**
 * Measures how long the player waits for a part that is missing of a film that still comes, against what `curl` needs
 * for the same picture and sound while nothing else uses the line: `node test/bench/watching.mjs`
 */
import { execFile, spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { promisify } from 'node:util'
import { buildEngine } from './build-engine.mjs'
import { startHost } from './start-host.mjs'

/** Of a film of 2.4 GB and 2 h 10 min. */
const FILM = { seconds: 7800, pictureBytes: 292_000, soundBytes: 16_000 }
/** How many times curl's time a wait may take. */
const MOST = 2

const lines = [
  { megabits: 12, seconds: 2, titles: 1 },
  { megabits: 4, seconds: 2, titles: 1 },
  { megabits: 12, seconds: 4, titles: 2 },
  { megabits: 48, seconds: 4, titles: 2 },
]

// Where Debian has its servers.
process.env.PATH += ':/usr/sbin'
if (spawnSync('nginx', ['-v']).error || spawnSync('curl', ['--version']).error) {
  console.error('The comparison needs nginx and curl: apt-get install nginx-light curl')
  process.exit(1)
}

const run = promisify(execFile)
const source = (path) => fileURLToPath(new URL(`../../${path}`, import.meta.url))
const outDir = await buildEngine({
  watch: source('test/bench/watch.ts'),
  line: source('src/harbex/testing/bad-line.ts'),
})
const { startBadLine } = await import(pathToFileURL(join(outDir, 'line.js')).href)

async function timeOfCurl(origin) {
  const start = performance.now()
  const addresses = ['picture', 'sound'].flatMap((track) => [
    '--output',
    '/dev/null',
    `${origin}/film/${track}/0.m4s`,
  ])
  await run('curl', ['--silent', '--fail', '--parallel', ...addresses])
  return (performance.now() - start) / 1000
}

async function watch(origin, { titles, seconds }) {
  const folder = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))
  try {
    const film = [titles, FILM.seconds / seconds, seconds].map(String)
    const { stdout } = await run(process.execPath, [join(outDir, 'watch.js'), origin, folder, ...film])
    return JSON.parse(stdout)
  } finally {
    rmSync(folder, { recursive: true, force: true })
  }
}

console.log(`Seconds until the player has what it waits for, at most ${MOST} times those of curl`)
for (const { megabits, ...film } of lines) {
  const host = await startHost(FILM.pictureBytes * film.seconds, FILM.soundBytes * film.seconds)
  const line = await startBadLine(host.origin, { bytesPerSecond: megabits * 125_000 })
  try {
    console.log(`${megabits} Mbit/s, fragments of ${film.seconds} s, titles that come: ${film.titles}`)
    const alone = await timeOfCurl(line.origin)
    console.log(`  ${'curl'.padEnd(10)} ${alone.toFixed(2)}`)
    for (const [place, waits] of Object.entries(await watch(line.origin, film))) {
      const longest = Math.max(...waits)
      const all = waits.map((wait) => wait.toFixed(2)).join(' ')
      console.log(`  ${place.padEnd(10)} ${all}   at most ${(longest / alone).toFixed(1)} times`)
    }
  } finally {
    line.stop()
    await host.stop()
  }
}
