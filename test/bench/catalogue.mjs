/**
 * Measures how long the application needs, right after its start, until it knows a library of 5,000 titles in 20
 * categories, 200 of them on this machine, against `curl` fetching the same answers from the same operator, six at a
 * time as a browser does.
 * After `node scripts/build.mjs`: `node test/bench/catalogue.mjs <rounds>`
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { median, openArchives, withStore } from './archives.mjs'

const rounds = Number(process.argv[2] ?? 11)
const { address, certificate, withWindow, close } = await openArchives({ downloads: 200 })

const curl = (...args) =>
  promisify(execFile)('curl', ['--silent', '--cacert', certificate, ...args], { maxBuffer: 1e9 })

async function timed(work) {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** Milliseconds from the first request for the library until the store holds all of it. */
const firstLibrary = (page) =>
  withStore(page, async (store) => {
    const isThere = () => store.state.Contents.videos.length === 5000
    if (isThere()) throw new Error('The library was there before it could be observed')
    const end = await new Promise((resolve) => store.watch(isThere, () => resolve(performance.now())))
    const requests = performance.getEntriesByType('resource')
    return end - requests.find(({ name }) => name.includes('/my-videos/')).startTime
  })

/** The requests of the last fetch: every fetch ends with the list of all articles. */
const lastFetch = (requests) =>
  requests.slice(requests.slice(0, -1).findLastIndex(({ address }) => address.endsWith('/articles')) + 1)

try {
  const journal = JSON.parse((await curl(`${address}/control/journal`)).stdout)
  const asked = lastFetch(journal.filter(({ address }) => address.includes('/my-videos/')))
  const token = `tv_token: ${asked.at(-1).headers.tv_token}`
  const [catalogue, ...others] = asked.map(({ address: path }) => address + path)
  const articles = others.pop()
  const fetchAll = async () => {
    for (const group of [[catalogue], others, [articles]]) {
      const targets = group.flatMap((target) => ['--output', '/dev/null', target])
      await curl('--parallel', '--parallel-max', '6', '--header', token, ...targets)
    }
  }

  // In turn, so that other work of the machine slows both down alike.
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
  await close()
}
