/** A short film of our own that the media host can serve. */
export interface SampleTitle {
  /** Folder that the server passes to `answerMedia`; any address may be mapped to it. */
  name: string
  /** Seconds. */
  duration: number
  /** Key of its fragments, 32 hex digits; null for the clear title, which needs no licence. */
  keyId: string | null
}

export interface MediaAnswer {
  contentType: string
  /** The whole answer: its length is the `Content-Length`. Shared between requests, never to be changed. */
  body: Uint8Array
}

export const sampleTitles: readonly SampleTitle[] = []

/**
 * The file `path` ("manifest.mpd" or a fragment's path below it) of a title: a sample title's name or one made by
 * `madeUpTitle`. Null when there is no such file.
 */
export function answerMedia(title: string, path: string): Promise<MediaAnswer | null> {
  return Promise.reject(new Error(`${title}/${path} is not there yet`))
}
