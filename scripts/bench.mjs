/**
 * Measures the download engine against `aria2c` and `curl --parallel`: the same fragments, from the same host on this
 * machine, with the same number in flight. Then the memory that a long title takes, against a short one.
 * `npm run bench -- <rounds>`
 */
import { execFileSync, fork, spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build } from 'vite'

for (const [program, parcel] of [
  ['aria2c', 'aria2'],
  ['curl', 'curl'],
]) {
  if (spawnSync(program, ['--version']).error) {
    console.error(`The comparison needs ${program}: apt-get install ${parcel}`)
    process.exit(1)
  }
}

const rounds = Number(process.argv[2] ?? 5)
const root = fileURLToPath(new URL('..', import.meta.url))
/** What the engine has in flight for a title of 1,000 fragments. */
const IN_FLIGHT = 29
const FRAGMENTS = 1000
const FRAGMENT_BYTES = 1_000_000

const scratch = mkdtempSync(join(tmpdir(), 'ciravel-bench-'))
const outDir = join(root, '.cache/bench')
await build({
  configFile: false,
  logLevel: 'warn',
  root,
  resolve: { alias: { '@': join(root, 'src') } },
  build: {
    ssr: true,
    outDir,
    target: 'node20',
    rollupOptions: {
      input: {
        download: join(root, 'test/bench/download.ts'),
        startServer: join(root, 'src/harbex/server/startServer.ts'),
        startReader: join(root, 'src/harbex/reader/startReader.ts'),
      },
    },
  },
})

async function withHost(bytes, work) {
  const host = fork(join(root, 'test/bench/fragment-host.mjs'), [String(bytes)])
  const port = await new Promise((resolve) => host.once('message', resolve))
  origin = `http://127.0.0.1:${port}`
  try {
    return await work()
  } finally {
    host.kill()
    await new Promise((resolve) => host.once('exit', resolve))
  }
}

let origin = ''

/** Each in a folder of its own that is gone afterwards: none finds the other's files. */
function inFolder(work, check = () => undefined) {
  const folder = mkdtempSync(join(scratch, 'run-'))
  try {
    const result = work(folder)
    check(folder)
    return result
  } finally {
    rmSync(folder, { recursive: true })
  }
}

const engine = (fragments, check) =>
  inFolder(
    (folder) =>
      JSON.parse(
        execFileSync(process.execPath, [join(outDir, 'download.js'), origin, String(fragments), folder]),
      ),
    check,
  )

/** Nobody is quick by leaving something out. */
function checkFiles(folder) {
  const files = readdirSync(folder, { recursive: true }).filter((name) => name.endsWith('.m4s'))
  const whole = files.filter((name) => statSync(join(folder, name)).size === FRAGMENT_BYTES)
  if (whole.length !== FRAGMENTS) throw new Error(`Only ${whole.length} fragments are whole`)
}

const addresses = () => Array.from({ length: FRAGMENTS }, (_, i) => `${origin}/title/v/${i}.m4s`)

function timed(command, args) {
  const start = performance.now()
  const { status, stderr } = spawnSync(command, args, { encoding: 'utf8', maxBuffer: 1e9 })
  if (status !== 0) throw new Error(`${command} ended with ${status}: ${stderr}`)
  return (performance.now() - start) / 1000
}

const programs = {
  engine: () => engine(FRAGMENTS, checkFiles).seconds,
  aria2c: () =>
    inFolder((folder) => {
      const list = join(folder, 'list')
      writeFileSync(list, addresses().join('\n'))
      const options = ['--file-allocation=none', `--max-concurrent-downloads=${IN_FLIGHT}`]
      return timed('aria2c', ['--quiet', '--no-conf', ...options, `--dir=${folder}`, `--input-file=${list}`])
    }, checkFiles),
  curl: () =>
    inFolder((folder) => {
      const list = join(folder, 'list')
      writeFileSync(
        list,
        addresses()
          .map((url, i) => `url=${url}\noutput=${folder}/${i}.m4s`)
          .join('\n'),
      )
      return timed('curl', ['--silent', '--parallel', '--parallel-max', String(IN_FLIGHT), '--config', list])
    }, checkFiles),
}

const median = (values) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]
const show = (values) => values.map((value) => value.toFixed(2)).join(' ')

try {
  mkdirSync(outDir, { recursive: true })
  const times = { engine: [], aria2c: [], curl: [] }
  await withHost(FRAGMENT_BYTES, () => {
    // Host and disk are warm for the first as well.
    programs.curl()
    // In turn, so that what else the machine does meets them alike.
    for (let round = 0; round < rounds; round++) {
      for (const [name, run] of Object.entries(programs)) times[name].push(run())
    }
  })
  console.log(`${FRAGMENTS} fragments of 1 MB, ${IN_FLIGHT} in flight, seconds`)
  for (const [name, seconds] of Object.entries(times)) {
    console.log(`  ${name.padEnd(7)} median ${median(seconds).toFixed(2)}   (${show(seconds)})`)
  }
  console.log(
    `  aria2c takes ${(median(times.aria2c) / median(times.engine)).toFixed(2)} times as long as the engine`,
  )
  console.log(
    `  the engine takes ${(median(times.engine) / median(times.curl)).toFixed(2)} times as long as curl`,
  )

  const memory = (fragments, bytes) =>
    withHost(bytes, () => median(Array.from({ length: 5 }, () => engine(fragments).megabytes)))
  const long = await memory(10_000, 300_000)
  console.log(`Peak memory for 10,000 fragments of 300 kB: ${long.toFixed(0)} MB`)
  // What many bytes leave behind until it is collected is no matter of the number of fragments.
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
