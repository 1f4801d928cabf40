import { appSettings } from '../appSettings'
import type { HttpClient } from '../platform'

/** The text of a manifest, from its address. */
export async function fetchManifest(url: string, http: HttpClient): Promise<string> {
  const { status, statusText, body } = await http.request(
    url,
    appSettings.getSettings().defaultManifestRequestOptions,
  )
  if (status >= 400) {
    body.drop()
    throw new Error(`MANIFEST LOAD FAILURE ${statusText}`)
  }
  const bytes = Buffer.concat(await body.read(Infinity))
  return new TextDecoder(isUtf16(bytes) ? 'utf-16le' : 'utf-8').decode(bytes)
}

/** Little-endian text begins with a byte order mark, or with a "<" of two bytes. */
function isUtf16(bytes: Buffer): boolean {
  return (bytes[0] === 0xff && bytes[1] === 0xfe) || (bytes[0] === 0x3c && bytes[1] === 0)
}
