/**
 * A process that downloads one title, to be killed or run out of space:
 * `node download.fixture.js <origin> <folder> <fragments>`. It prints "created", then how the download ends, and
 * resumes the download after a line of input.
 */
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { startEngine } from './engine'
import { chosen, dashManifest } from './manifests'

const [origin = '', folder = '', fragments = ''] = process.argv.slice(2)
const say = console.log
console.log = () => undefined

const { frontEnd, backEnd } = await startEngine({ folder })
const { downloads } = frontEnd

async function tellEnd(): Promise<void> {
  while (backEnd.downloadsController.isRunning('film')) await wait(5)
  const { status, details, downloaded } = (await downloads.info('film')) ?? {}
  say(JSON.stringify({ status, details, downloaded }))
}

await downloads.create(`${origin}/film/manifest.mpd`, 'film', dashManifest({ fragments: Number(fragments) }))
say('created')
await downloads.start('film', chosen)
await tellEnd()
await once(process.stdin, 'data')
await downloads.resume('film')
await tellEnd()
process.exit()
