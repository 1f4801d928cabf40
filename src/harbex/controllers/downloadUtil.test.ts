/*
 * Builds small manifests as text, turns them into links through `getAllLinks`, and checks where
 * each fragment comes from, where it is stored and in what order. The table cases go a second
 * round: the manifest made for the player is parsed again under a local server's address, and the
 * path asked for there has to lead to the same file. Other cases cover names that must stop a
 * download, the order of several representations, and the links left once one file is on disk.
 */
import { join, sep } from 'node:path'
import { describe, expect, test } from 'vitest'
import { getChosenRepresentations } from '../parser/chosen-tracks'
import { parseManifestWithChoosenRepresentations } from '../parser/local-manifest'
import { Manifest } from '../parser/Manifest'
import { toStoredPath } from '../stored-path'
import { manifestWithBases } from '../testing/manifests'
import { getAllLinks } from './downloadUtil'
import { withoutDownloaded } from './plan-download'

/**
 * Relative names resolve against `/film/dash/`; the token of the manifest's own address does not
 * pass on to the fragments.
 */
const ADDRESS = 'https://vod.test/film/dash/film.mpd?token=1'
const FOLDER = '/films/42'

const manifestWith = (bases: Parameters<typeof manifestWithBases>[0], segments: string) =>
  new Manifest(manifestWithBases(bases, segments), ADDRESS, '42')

const linksOf = (manifest: Manifest, ids: (string | number)[] = ['v1'], folder = FOLDER) =>
  getAllLinks(folder, getChosenRepresentations(ids, manifest.getVideoRepresentations()))

const template = (media: string) => `<SegmentTemplate duration="4" media="${media}"/>`

describe('a fragment is fetched where the manifest leads, and stored where the player will look', () => {
  const FRAGMENT = template('s/$Number$.m4s')
  const FILE = ''
  test.each<[string, Parameters<typeof manifestWith>[0], string, string, string]>([
    ['no base', {}, FRAGMENT, 'https://vod.test/film/dash/s/0.m4s', 's/0.m4s'],
    [
      'absolute, whole presentation',
      { mpd: 'https://cdn.test/a/' },
      FRAGMENT,
      'https://cdn.test/a/s/0.m4s',
      's/0.m4s',
    ],
    [
      'absolute, period',
      { period: 'https://cdn.test/a/' },
      FRAGMENT,
      'https://cdn.test/a/s/0.m4s',
      'cdn.test/a/s/0.m4s',
    ],
    [
      'absolute, set',
      { set: 'HTTPS://cdn.test/a/' },
      FRAGMENT,
      'https://cdn.test/a/s/0.m4s',
      'cdn.test/a/s/0.m4s',
    ],
    [
      'absolute with a port',
      { representation: 'http://cdn.test:81/a/' },
      FRAGMENT,
      'http://cdn.test:81/a/s/0.m4s',
      'cdn.test_81/a/s/0.m4s',
    ],
    [
      'absolute single file',
      { representation: 'https://cdn.test/a/v1.mp4?t=2' },
      FILE,
      'https://cdn.test/a/v1.mp4?t=2',
      'cdn.test/a/v1.mp4',
    ],
    [
      'relative, whole presentation',
      { mpd: 'a/' },
      FRAGMENT,
      'https://vod.test/film/dash/a/s/0.m4s',
      'a/s/0.m4s',
    ],
    ['relative, set', { set: 'a/' }, FRAGMENT, 'https://vod.test/film/dash/a/s/0.m4s', 'a/s/0.m4s'],
    [
      'relative, two levels',
      { period: 'a/', representation: 'b/' },
      FRAGMENT,
      'https://vod.test/film/dash/a/b/s/0.m4s',
      'a/b/s/0.m4s',
    ],
    [
      'relative below absolute',
      { mpd: 'https://cdn.test/a/', set: 'b/' },
      FRAGMENT,
      'https://cdn.test/a/b/s/0.m4s',
      'b/s/0.m4s',
    ],
    ['from the root of the host', { set: '/a/' }, FRAGMENT, 'https://vod.test/a/s/0.m4s', 'a/s/0.m4s'],
    ['upwards', { set: '../a/' }, FRAGMENT, 'https://vod.test/film/a/s/0.m4s', 'a/s/0.m4s'],
    [
      'absolute template',
      {},
      template('https://cdn.test/$Number$.m4s'),
      'https://cdn.test/0.m4s',
      'cdn.test/0.m4s',
    ],
    [
      'encoded name, with a query',
      {},
      template('a%20b%2Fc-$Number$.m4s?x=1'),
      'https://vod.test/film/dash/a%20b%2Fc-0.m4s?x=1',
      'a b/c-0.m4s',
    ],
    [
      'a name that not every system takes',
      {},
      template('acl=*/%3A$Number$.m4s'),
      'https://vod.test/film/dash/acl=*/%3A0.m4s',
      'acl=_/_0.m4s',
    ],
  ])('%s', (_, bases, segments, remoteUrl, file) => {
    const manifest = manifestWith(bases, segments)
    // The whole list is compared, so a second link would fail the case too.
    expect(linksOf(manifest)).toEqual([
      {
        id: 'v1',
        bandwidth: 1500000,
        contentType: 'video',
        remoteUrl,
        localUrl: join(FOLDER, file),
        index: 0,
      },
    ])

    const forPlayer = parseManifestWithChoosenRepresentations(manifest, {
      video: ['v1'],
      audio: [],
      text: [],
    })
    const server = 'http://127.0.0.1:3010/movies/42/'
    // Parsing the player's manifest with the same code yields the address that a player would
    // request from the server.
    const asked = linksOf(new Manifest(forPlayer, `${server}film.mpd`, '42'))[0]?.remoteUrl ?? ''
    // The query is cut off before decoding, so that an encoded question mark in a name would not
    // be taken for its start.
    const name = decodeURIComponent(new URL(asked).href.slice(server.length).split('?')[0] ?? '')
    expect(toStoredPath(name)).toBe(file)
  })
})

// Decoded, the first name starts with `../../x`, which from `/films/42` leads to `/x`. The third
// holds a null character, and the fourth a percent sign that starts no valid escape.
test.each(['%2e%2e%2f%2e%2e%2fx$Number$', 'a/..%2f..%2f..%2fx$Number$', 'x%00$Number$', '50%-$Number$'])(
  'a download does not start when its manifest names a file like %s',
  (media) => {
    expect(() => linksOf(manifestWith({}, template(media)))).toThrow()
  },
)

// Only the manifest's part of a path is decoded: `%20` in the folder stays as it is, and the lone
// `%` causes no error.
test("the user's own folder keeps its name, whatever it looks like", () => {
  const [link] = linksOf(manifestWith({}, template('$Number$.m4s')), ['v1'], '/50% films/a%20b?/42')
  expect(link?.localUrl).toBe(join('/50% films/a%20b?/42/0.m4s'))
})

describe('several representations', () => {
  // Eight seconds in segments of four make two fragments, so each representation has three links:
  // index 0 for `init`, then 1 and 2.
  const manifest = new Manifest(
    `<MPD mediaPresentationDuration="PT8S"><Period><AdaptationSet mimeType="video/mp4">
      <SegmentTemplate duration="4" initialization="$RepresentationID$/init" media="$RepresentationID$/$Number$"/>
      <Representation id="1"/><Representation id="2"/><Representation id="3"/>
    </AdaptationSet></Period></MPD>`,
    ADDRESS,
    '42',
  )
  const files = (links: { localUrl: string }[]) =>
    links.map(({ localUrl }) => localUrl.slice(FOLDER.length + 1).replaceAll(sep, '/'))

  test('advance together, so that playback can begin before the end', () => {
    // The result follows the manifest's order, not that of the ids. The number 3 matches the id
    // "3", and an id that the manifest lacks is passed over.
    const links = linksOf(manifest, [3, '1', 'unknown'])
    expect(files(links)).toEqual(['1/init', '3/init', '1/0', '3/0', '1/1', '3/1'])
  })

  test('what is on disk is not fetched again', async () => {
    const links = linksOf(manifest, ['1'])
    const [, onDisk] = links
    if (!onDisk) throw new Error('no link')
    // The changed address shows that links are matched by `localUrl` alone.
    const missing = await withoutDownloaded(links, [{ ...onDisk, remoteUrl: 'https://elsewhere.test/' }])
    expect(files(missing)).toEqual(['1/init', '1/1'])
  })
})
