/**
 * Measures the download engine against `curl --parallel` and `aria2c`: the same fragments, from the same host on this
 * machine, with the same number in flight. Then the memory that a long title takes, against a short one.
 * `npm run bench -- <rounds>`, on a machine that has nothing else to do.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { buildEngine } from '../test/bench/build-engine.mjs'
import { startHost } from '../test/bench/start-host.mjs'

/** What the engine has in flight for titles of that length, and how many times curl's time it may take. */
const titles = [
  { fragments: 1000, bytes: 1_000_000, inFlight: 29, most: 1.5, others: ['curl', 'aria2c'] },
  { fragments: 10_000, bytes: 50_000, inFlight: 49, most: 2, others: ['curl'] },
]

// Where Debian has its servers.
process.env.PATH += ':/usr/sbin'
for (const [program, parcel, question] of [
  ['aria2c', 'aria2', '--version'],
  ['curl', 'curl', '--version'],
  ['nginx', 'nginx-light', '-v'],
]) {
  if (spawnSync(program, [question]).error) {
    console.error(`The comparison needs ${program}: apt-get install ${parcel}`)
    process.exit(1)
  }
}

const rounds = Number(process.argv[2] ?? 5)
const root = fileURLToPath(new URL('..', import.meta.url))
const scratch = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))
const outDir = await buildEngine({ download: join(root, 'test/bench/download.ts') })

async function withHost(bytes, work) {
  const host = await startHost(bytes)
  try {
    return await work(host.origin)
  } finally {
    await host.stop()
  }
}

/** Runs `work` in a new folder that is removed afterwards, so that no program finds the files of another. */
function inFolder(work) {
  const folder = mkdtempSync(join(scratch, 'run-'))
  try {
    return work(folder)
  } finally {
    rmSync(folder, { recursive: true })
  }
}

const engine = (folder, origin, fragments) =>
  JSON.parse(execFileSync(process.execPath, [join(outDir, 'download.js'), origin, String(fragments), folder]))

function timed(command, args) {
  const start = performance.now()
  const { status, stderr } = spawnSync(command, args, { encoding: 'utf8', maxBuffer: 1e9 })
  if (status !== 0) throw new Error(`${command} ended with ${status}: ${stderr}`)
  return (performance.now() - start) / 1000
}

function listIn(folder, lines) {
  const list = join(folder, 'list')
  writeFileSync(list, lines.join('\n'))
  return list
}

/** Seconds that each takes for the title. */
const programs = {
  engine: (folder, origin, { fragments }) => engine(folder, origin, fragments).seconds,
  curl(folder, origin, { fragments, inFlight }) {
    const list = addresses(origin, fragments).map((url, i) => `url=${url}\noutput=${folder}/${i}.m4s`)
    const options = ['--silent', '--parallel', '--parallel-max', String(inFlight)]
    return timed('curl', [...options, '--config', listIn(folder, list)])
  },
  aria2c(folder, origin, { fragments, inFlight }) {
    const list = listIn(folder, addresses(origin, fragments))
    const options = [
      '--quiet',
      '--no-conf',
      '--file-allocation=none',
      `--max-concurrent-downloads=${inFlight}`,
    ]
    return timed('aria2c', [...options, `--dir=${folder}`, `--input-file=${list}`])
  },
}

const addresses = (origin, fragments) =>
  Array.from({ length: fragments }, (_, i) => `${origin}/title/v/${i}.m4s`)

/** Fails when a program has left fragments out or cut them short: its time would not count. */
function checkFiles(folder, { fragments, bytes }) {
  const files = readdirSync(folder, { recursive: true }).filter((name) => name.endsWith('.m4s'))
  const whole = files.filter((name) => statSync(join(folder, name)).size === bytes)
  if (whole.length !== fragments) throw new Error(`Only ${whole.length} fragments are whole`)
}

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

function compare(origin, title) {
  const times = Object.fromEntries(['engine', ...title.others].map((name) => [name, []]))
  const run = (name) =>
    inFolder((folder) => {
      const seconds = programs[name](folder, origin, title)
      checkFiles(folder, title)
      return seconds
    })
  // A run that does not count, so that host and disk are warm for the first program as well.
  run('curl')
  // The programs take turns, so that other work of the machine slows them all down alike.
  for (let round = 0; round < rounds; round++) for (const name in times) times[name].push(run(name))

  console.log(
    `${title.fragments} fragments of ${title.bytes / 1000} kB, ${title.inFlight} in flight, seconds`,
  )
  for (const [name, seconds] of Object.entries(times)) {
    const all = seconds.map((value) => value.toFixed(2)).join(' ')
    console.log(`  ${name.padEnd(7)} median ${median(seconds).toFixed(2)}   (${all})`)
  }
  const ratio = (median(times.engine) / median(times.curl)).toFixed(2)
  console.log(`  the engine takes ${ratio} times as long as curl, and may take ${title.most} times`)
}

try {
  for (const title of titles) await withHost(title.bytes, (origin) => compare(origin, title))

  const memory = (fragments, bytes) =>
    withHost(bytes, (origin) => {
      const run = () => inFolder((folder) => engine(folder, origin, fragments).megabytes)
      return median(Array.from({ length: 5 }, run))
    })
  const long = await memory(10_000, 300_000)
  console.log(`Peak memory for 10,000 fragments of 300 kB: ${long.toFixed(0)} MB`)
  // The second comparison has as many bytes as the long title: the difference comes from the number of fragments alone.
  for (const [title, bytes] of [
    ['100 such fragments', 300_000],
    ['the same film in 100 fragments', 30_000_000],
  ]) {
    const short = await memory(100, bytes)
    console.log(`  for ${title} ${short.toFixed(0)} MB, ${(long - short).toFixed(0)} MB less`)
  }
} finally {
  rmSync(scratch, { recursive: true, force: true })
}
