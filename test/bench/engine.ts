/** The download engine in a process of its own, for what is measured on it. */
import { createPlatform, init } from '@/harbex/harbexIndex'

export interface Track {
  id: string
  kind: 'video' | 'audio'
  bandwidth: number
}

/** `seconds` is the length of each fragment. */
export function manifestOf(tracks: Track[], fragments: number, seconds = 1): string {
  // `r` counts the repeats after the first segment, so 10 fragments need `r="9"`. Without a
  // timescale the times are in seconds: fragments of 2 seconds are asked for as 0.m4s, 2.m4s,
  // 4.m4s.
  const sets = tracks.map(
    ({ id, kind, bandwidth }) => `<AdaptationSet mimeType="${kind}/mp4">
    <SegmentTemplate media="$RepresentationID$/$Time$.m4s">
      <SegmentTimeline><S t="0" d="${seconds}" r="${fragments - 1}"/></SegmentTimeline>
    </SegmentTemplate>
    <Representation id="${id}" bandwidth="${bandwidth}"/>
  </AdaptationSet>`,
  )
  return `<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" type="static" mediaPresentationDuration="PT${fragments * seconds}S">
  <Period>${sets.join('')}</Period>
</MPD>`
}

/**
 * Plays the part of the one window that the engine talks to. `request` hands a message to the
 * listener that the engine registers, and the reply finds its caller by `promiseId`.
 */
export function startEngine(userData: string) {
  let ask: (senderId: number, message: unknown) => void = () => undefined
  const replies = new Map<string, (reply: { status: string; result?: unknown }) => void>()
  let requests = 0

  // Keeps the engine's own messages out of standard output, where the programs write their
  // results.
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

  async function request(method: string, ...args: unknown[]): Promise<unknown> {
    const promiseId = String(++requests)
    // The resolver is stored before the request is sent, so even an immediate reply finds it.
    const reply = await new Promise<{ status: string; result?: unknown }>((resolve) => {
      replies.set(promiseId, resolve)
      // Spreading the list into an object keys the arguments by position: `'title', false` becomes
      // `{"0":"title","1":false}`.
      ask(1, { promiseId, method: `downloads.${method}`, windowId: 1, args: JSON.stringify({ ...args }) })
    })
    if (reply.status !== 'OK') throw new Error(JSON.stringify(reply))
    return reply.result
  }

  return { engine, request }
}
