/** Downloads one title with the engine and tells how long it took: `node download.js <origin> <fragments> <folder>`. */
import { manifestOf, startEngine } from './engine'

const [origin = '', fragments = '', userData = ''] = process.argv.slice(2)

/**
 * One-second fragments at 8,000,000 bits a second stand for 1 MB each; their real size is up to
 * the host.
 */
const manifest = manifestOf([{ id: 'v', kind: 'video', bandwidth: 8_000_000 }], Number(fragments))
const { engine, request } = startEngine(userData)

await request('create', `${origin}/title/manifest.mpd`, 'title', manifest)
const start = performance.now()
await request('start', 'title', { video: ['v'] })
// Asking every 5 ms lets the measured time overshoot the real end by about that much.
while (engine.downloadsController.isRunning('title')) await new Promise((resolve) => setTimeout(resolve, 5))
const seconds = (performance.now() - start) / 1000

const info = await engine.offlineController.getManifestInfo('title', false)
if (info?.status !== 'FINISHED') throw new Error(`The title ended as ${info?.status} ${info?.details}`)
const { user, system } = process.cpuUsage()
// Node gives `maxRSS` in kilobytes and processor time in microseconds, hence the divisors. Both
// figures cover the whole process, including its start.
process.stdout.write(
  JSON.stringify({
    seconds,
    megabytes: process.resourceUsage().maxRSS / 1000,
    fragments: info.downloaded,
    cpu: (user + system) / 1e6,
  }),
)
process.exit()
