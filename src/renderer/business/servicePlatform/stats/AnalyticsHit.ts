/** A hit of the audience measurement, as its protocol writes it. */
export type HitType = 'pageview' | 'event' | 'timing'
export type HitParameters = Record<string, unknown>

/** Who and what is measured. */
export interface Origin {
  version: string
  trackingId: string
  /** `uid` identifies the signed-in user, `cid` this run of the window. */
  visitor: { uid: string } | { cid: string }
}

/** `time` (milliseconds since the epoch) is when it happened, for a hit that was kept back. */
export function writeHit(own: HitParameters, type: HitType, origin: Origin, time?: number): string {
  const { version, trackingId, visitor } = origin
  return write({
    v: '1',
    ...{ cd1: 'TV', cd2: 'Desktop', cd3: 'Talvek', cd4: 'Ciravel', cd5: 'VOD', cd79: version },
    sr: `${screen.width}x${screen.height}`,
    vp: `${innerWidth}x${innerHeight}`,
    ul: navigator.language,
    t: type,
    tid: trackingId,
    ...visitor,
    ...(time !== undefined && { qt: Date.now() - time }),
    ...own,
  })
}

/** A list becomes one pair per value. */
function write(parameters: HitParameters): string {
  return Object.entries(inTexts(parameters))
    .flatMap(([name, texts]) => texts.map((text) => [name, text]))
    .map((pair) => pair.map(encodeURIComponent).join('='))
    .join('&')
}

/** All that is sent of the parameters: a value that is no text, number or flag becomes an empty text. */
export function inTexts(parameters: HitParameters): Record<string, string[]> {
  const texts = (value: unknown) => (Array.isArray(value) ? value : [value]).map(textOf)
  return Object.fromEntries(Object.entries(parameters).map(([name, value]) => [name, texts(value)]))
}

function textOf(value: unknown): string {
  const isPlain = typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)
  // A text that was cut within a character would make `encodeURIComponent` throw.
  return isPlain ? String(value).toWellFormed() : ''
}

/** "/home" of "/home/videos": the screen, without the titles in its address. */
export function rootPath(path: string): string {
  return `/${path.split('/')[1] ?? path}`
}
