/** Downloads one title with the engine and tells how long it took: `node download.js <origin> <fragments> <folder>`. */
import { createPlatform, init } from '@/harbex/harbexIndex'

const [origin = '', fragments = '', userData = ''] = process.argv.slice(2)

const manifest = `<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" type="static" mediaPresentationDuration="PT${fragments}S">
  <Period><AdaptationSet mimeType="video/mp4">
    <SegmentTemplate media="$RepresentationID$/$Time$.m4s">
      <SegmentTimeline><S t="0" d="1" r="${Number(fragments) - 1}"/></SegmentTimeline>
    </SegmentTemplate>
    <Representation id="v" bandwidth="8000000"/>
  </AdaptationSet></Period>
</MPD>`

let ask: (senderId: number, message: unknown) => void = () => undefined
const replies = new Map<string, (reply: { status: string }) => void>()

console.log = () => undefined
const engine = init(
  { useHeadRequests: false, noCache: true, stopOnError: true },
  createPlatform({
    userData,
    pageOrigin: 'https://app.ciravel.localhost',
    resolveProxy: async () => 'DIRECT',
    windows: () => [
      {
        id: 1,
        send(_channel, message) {
          const reply = message as { promiseId: string; status: string }
          replies.get(reply.promiseId)?.(reply)
        },
      },
    ],
    onRequest: (_channel, listener) => (ask = listener),
  }),
)

async function request(method: string, ...args: unknown[]): Promise<void> {
  const reply = await new Promise<{ status: string }>((resolve) => {
    replies.set(method, resolve)
    ask(1, { promiseId: method, method, windowId: 1, args: JSON.stringify({ ...args }) })
  })
  if (reply.status !== 'OK') throw new Error(JSON.stringify(reply))
}

await request('downloads.create', `${origin}/title/manifest.mpd`, 'title', manifest)
const start = performance.now()
await request('downloads.start', 'title', { video: ['v'] })
while (engine.downloadsController.isRunning('title')) await new Promise((resolve) => setTimeout(resolve, 5))
const seconds = (performance.now() - start) / 1000

const info = await engine.offlineController.getManifestInfo('title', false)
if (info?.status !== 'FINISHED') throw new Error(`The title ended as ${info?.status} ${info?.details}`)
const { user, system } = process.cpuUsage()
process.stdout.write(
  JSON.stringify({
    seconds,
    megabytes: process.resourceUsage().maxRSS / 1000,
    fragments: info.downloaded,
    cpu: (user + system) / 1e6,
  }),
)
process.exit()
