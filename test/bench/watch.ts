/**
 * Watches a film while it and other titles come, and tells how long each seek to a missing part waits for picture and
 * sound: `node watch.js <origin> <folder> <titles> <fragments of a track> <seconds of a fragment>`.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { manifestOf, startEngine, type Track } from './engine'

const [origin = '', userData = '', titles = '', fragments = '', seconds = ''] = process.argv.slice(2)

const tracks: Track[] = [
  { id: 'picture', kind: 'video', bandwidth: 2_400_000 },
  { id: 'sound', kind: 'audio', bandwidth: 128_000 },
]
const manifest = manifestOf(tracks, Number(fragments), Number(seconds))
const { engine, request } = startEngine(userData)

const ids = Array.from({ length: Number(titles) }, (_, i) => `title-${i}`)
for (const id of ids) {
  await request('create', `${origin}/${id}/manifest.mpd`, id, manifest)
  await request('start', id, { video: ['picture'], audio: ['sound'] })
}
const { offlineLink } = (await request('getOfflineLink', 'title-0')) as { offlineLink: string }

async function get(track: string, fragment: number): Promise<void> {
  const answer = await fetch(new URL(`${track}/${fragment * Number(seconds)}.m4s`, offlineLink))
  if (!answer.ok) throw new Error(`The player got ${answer.status}`)
  await answer.arrayBuffer()
}

/** Seconds until the player has picture and sound of a place in the film. */
async function seek(fragment: number): Promise<number> {
  const start = performance.now()
  await Promise.all(tracks.map(({ id }) => get(id, fragment)))
  return (performance.now() - start) / 1000
}

/** The last fragment in flight: the line has just begun with it. */
function latest(): number {
  const items = Object.values(
    engine.downloadsController.storage.getItem('title-0')?.downloading.getItems() ?? {},
  )
  return Math.max(...items.map((item) => item?.index ?? 0))
}

const waits: Record<string, number[]> = { missing: [], 'in flight': [] }
for (const place of [0.5, 0.8, 0.3]) {
  // Until the line is full again.
  await wait(5000)
  waits['missing']?.push(await seek(Math.floor(Number(fragments) * place)))
  await wait(5000)
  waits['in flight']?.push(await seek(latest()))
}
process.stdout.write(JSON.stringify(waits))
process.exit()
