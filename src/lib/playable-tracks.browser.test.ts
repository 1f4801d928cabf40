/*
 * Runs `findPlayableTracks` on small made-up manifests in a real browser, whose own `MediaSource`
 * says what it decodes. Only the question to the decryption module is replaced, by assigning to
 * the plugin. Results are compared as ids joined by spaces, with pictures first, then sound, then
 * text.
 */
import { afterEach, expect, test } from 'vitest'
import type { ManifestObject, RepresentationRecord } from '@/harbex/parser/records'
import { PersistentLicensePlugin as plugin } from './PersistentLicensePlugin'
import { findPlayableTracks } from './playable-tracks'

const avc = 'video/mp4;codecs="avc1.640015"'
const av1 = 'video/mp4;codecs="av01.0.04M.08"'
const aac = 'audio/mp4;codecs="mp4a.40.2"'
const unknown = 'video/mp4;codecs="none"'

/** Records by their names, from the content type of each, or from all that it says. */
function manifest(
  video: Record<string, string | Partial<RepresentationRecord>>,
  audio: Record<string, string> = {},
  isProtected = false,
): ManifestObject {
  const records = (tracks: typeof video) =>
    Object.entries(tracks).map(([id, track]) => ({
      id,
      ...(typeof track === 'string' ? { contentType: track } : track),
    }))
  const protections = isProtected ? [{ schemeIdUri: '', cencPSSH: '' }] : []
  // Protected copies keep the content type, by which `findPlayableTracks` recognises what is
  // encrypted. Without protection their lists are empty, and no type counts as encrypted.
  const locked = (tracks: typeof video) => records(tracks).map((track) => ({ ...track, protections }))
  // The text track is never filtered, so each expected list ends in "st".
  return {
    id: 'd1',
    video: records(video),
    audio: records(audio),
    text: [{ id: 'st', contentType: 'application/mp4;codecs="stpp"' }],
    protections: { video: locked(video), audio: locked(audio), text: [] },
  }
}

const idsOf = async (offered: ManifestObject) =>
  Object.values(await findPlayableTracks(offered))
    .flat()
    .map(({ id }) => id)
    .join(' ')

const marked = (property: string) => ({ contentType: avc, essentialProperties: [property] })

const { requestKeySystemAccess } = plugin
// The stub sits on the plugin that all tests share, so it is put back even after a test that
// fails.
afterEach(() => void (plugin.requestKeySystemAccess = requestKeySystemAccess))

// A track without a content type is kept unasked. Of the marked ones, `v` has a property that
// matches no known pattern, and the 9 of `w` is not among the accepted colour values, while the 1
// of `x` is.
test.each([
  ['what the browser decodes', manifest({ v: avc, w: unknown }, { a: unknown, b: aac }), 'v b st'],
  ['what names no codec', manifest({ v: {}, w: unknown }), 'v st'],
  [
    'what is more than a quick search, in colours that the player shows',
    manifest({
      v: marked('http://dashif.org/guidelines/trickmode 1'),
      w: marked('urn:mpeg:mpegB:cicp:ColourPrimaries 9'),
      x: marked('urn:mpeg:mpegB:cicp:ColourPrimaries 1'),
    }),
    'x st',
  ],
])('a film comes with %s', async (_, offered, expected) => {
  expect(await idsOf(offered)).toBe(expected)
})

test('a protected film comes with what the decryption module decodes, too', async () => {
  const film = manifest({ v: av1, w: avc }, { a: aac }, true)
  // Refuses AV1 pictures and grants everything else, including requests that name no picture.
  plugin.requestKeySystemAccess = async (_, [asked]) => {
    const [picture] = asked!.videoCapabilities ?? []
    if (picture?.contentType === av1) throw new Error('It decodes no AV1')
    return {} as MediaKeySystemAccess
  }
  expect(await idsOf(film)).toBe('w a st')
  // When every request fails, nothing is left out. That `v` comes back also shows that the browser
  // itself must decode AV1 for this test.
  plugin.requestKeySystemAccess = () => Promise.reject(new Error('There is none: the licence will tell'))
  expect(await idsOf(film)).toBe('v w a st')
})

// The other kind is playable in each row, so the error comes from the named one alone. A manifest
// that lists no sound at all is not refused, as the films above show.
test.each([
  ['picture', manifest({ v: unknown }, { a: aac })],
  ['sound', manifest({ v: avc }, { a: unknown })],
])('a film whose %s nothing here decodes is refused', async (_, offered) => {
  await expect(findPlayableTracks(offered)).rejects.toMatchObject({ code: 4032 })
})
