/** What the feed says of the newest version. */
export interface Release {
  version: string
  /** The file's name, beside the feed's document. */
  file: string
  /** In bytes. */
  size: number
  /** The file's SHA-512 digest in base64. */
  sha512: string
}

const isText = (value: unknown, form: RegExp): value is string =>
  typeof value === 'string' && form.test(value)

/** Reads the feed's document. Throws unless every field is sound: the file that it names will run on this machine. */
export function readRelease(text: string): Release {
  const { version, file, size, sha512 } = (JSON.parse(text) ?? {}) as Partial<Record<keyof Release, unknown>>
  if (!isText(version, /^\d{1,9}(\.\d{1,9}){1,3}$/)) throw new Error('The feed names no version')
  // No path: the downloaded file gets this name on this disk.
  if (!isText(file, /^\w[\w.-]{0,99}$/)) throw new Error('The feed names no file')
  if (!Number.isSafeInteger(size) || Number(size) <= 0) throw new Error('The feed gives no size')
  if (!isText(sha512, /^[\w+/]{86}==$/)) throw new Error('The feed gives no digest')
  return { version, file, size: Number(size), sha512 }
}

export function isNewer(version: string, than: string): boolean {
  const parts = version.split('.').map(Number)
  const others = than.split('.').map(Number)
  const place = parts.findIndex((part, index) => part !== (others[index] ?? 0))
  return place >= 0 && parts[place]! > (others[place] ?? 0)
}
