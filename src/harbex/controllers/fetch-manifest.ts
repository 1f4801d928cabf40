/*
 * Loads a manifest as text, with the request options from the settings, and fails on an error
 * status.
 */
import { appSettings } from '../appSettings'
import { decodeText } from '../decode-text'
import type { HttpClient } from '../platform'

/** The text of a manifest, from its address. */
export async function fetchManifest(url: string, http: HttpClient): Promise<string> {
  const { status, statusText, body } = await http.request(
    url,
    appSettings.getSettings().defaultManifestRequestOptions,
  )
  if (status >= 400) {
    // The body stays unread on this path, so it is given up before the throw.
    body.drop()
    throw new Error(`MANIFEST LOAD FAILURE ${statusText}`)
  }
  return decodeText(Buffer.concat(await body.read(Infinity)))
}
