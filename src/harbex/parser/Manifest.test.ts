/*
 * Checks how DASH and Smooth Streaming texts turn into fragment addresses, into the records a
 * window receives and into the local manifest a player reads. One group starts a server to test
 * `fetchManifest`; the other tests build a `Manifest` straight from a string with a made-up
 * address, so nothing is fetched. The constructor parses the text and walks through the fragments,
 * so a bad manifest can fail there, before a getter is called.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { fetchManifest } from '../controllers/fetch-manifest'
import { createHttpClient } from '../transfer/http-client'
import { parseManifestWithChoosenRepresentations } from './local-manifest'
import { Manifest } from './Manifest'

const ADDRESS = 'https://vod.test/film/film.mpd'

/**
 * Declares the `cenc` prefix for sets that use it. An omitted duration means 10 seconds, whereas
 * an empty string is passed on as it is and leaves the length unknown.
 */
const mpd = (sets: string, duration = 'PT10S') =>
  new Manifest(
    `<MPD xmlns:cenc="urn:mpeg:cenc:2013" mediaPresentationDuration="${duration}"><Period>${sets}</Period></MPD>`,
    ADDRESS,
    '42',
  )

/** Addresses of the only representation, relative to the manifest's. */
function fragments(segments: string, duration?: string): string[] {
  const manifest = mpd(
    `<AdaptationSet mimeType="video/mp4"><Representation id="v" bandwidth="9">${segments}</Representation></AdaptationSet>`,
    duration,
  )
  const urls =
    manifest.getVideoRepresentations()[0]?.representationColl[0]?.segmentInformation.mediaUrls ?? []
  return urls.map(({ remoteUrl }) => remoteUrl.replace('https://vod.test/film/', ''))
}

// Numbered templates get their count from the duration: 8 / 2 makes 4 seconds, and 10.5 seconds
// need three such fragments, the last of 2.5. Three of 2.002 seconds fill 6.006 exactly, so
// rounding in the division must not add a fourth. `endNumber` wins over the ten that would fit.
// Without a duration only the initialisation segment remains.
describe('fragments of a DASH representation', () => {
  // With timescale 10, `d="20"` lasts 2 seconds, and `$Time$` puts the raw ticks into the address.
  // `r` counts the repeats after the first, so `r="2"` gives 0, 20 and 40. In 6 seconds, or 60
  // ticks, `r="-1"` stops before 60, while an explicit `r="9"` still keeps the fragment that
  // starts exactly at 60.
  const timeline = (items: string, attributes = '') =>
    `<SegmentTemplate timescale="10" media="$Time$" ${attributes}><SegmentTimeline>${items}</SegmentTimeline></SegmentTemplate>`

  // A row holds a title, the XML inside the representation, the expected addresses and, where it
  // matters, the duration. Several byte ranges of one file yield its address once, not once per
  // range.
  test.each<[string, string, string[], string?]>([
    [
      'numbered from 0, the last one short',
      '<SegmentTemplate duration="8" timescale="2" initialization="$Bandwidth$/i" media="$RepresentationID$-$Number$"/>',
      ['9/i', 'v-0', 'v-1', 'v-2'],
      'PT10.5S',
    ],
    [
      'a length that only seems to need one more',
      '<SegmentTemplate duration="2002" timescale="1000" media="$Number$"/>',
      ['0', '1', '2'],
      'PT6.006S',
    ],
    ['up to the last number', '<SegmentTemplate duration="1" endNumber="1" media="$Number$"/>', ['0', '1']],
    [
      'padded numbers',
      '<SegmentTemplate duration="5" startNumber="99" media="$Number%03d$"/>',
      ['099', '100'],
    ],
    [
      'numbered, of unknown duration',
      '<SegmentTemplate duration="5" initialization="i" media="$Number$"/>',
      ['i'],
      '',
    ],
    ['repeated times', timeline('<S t="0" d="20" r="2"/><S d="10"/>'), ['0', '20', '40', '60']],
    ['a gap', timeline('<S d="10"/><S t="50" d="10" r="1"/>'), ['0', '50', '60']],
    ['the first time is the offset', timeline('<S t="7" d="10"/>', 'presentationTimeOffset="3"'), ['3']],
    [
      'times from the offset on',
      timeline('<S t="900" d="20" r="2"/>', 'presentationTimeOffset="900"'),
      ['900', '920', '940'],
      'PT6S',
    ],
    ['repeated to the end', timeline('<S d="20" r="-1"/>'), ['0', '20', '40'], 'PT6S'],
    [
      'repeated up to the next item',
      timeline('<S d="20" r="-1"/><S t="40" d="50"/>'),
      ['0', '20', '40'],
      'PT9S',
    ],
    ['nothing starts after the end', timeline('<S d="20" r="9"/>'), ['0', '20', '40', '60'], 'PT6S'],
    [
      'a list',
      '<SegmentList><Initialization sourceURL="i"/><SegmentURL media="a"/><SegmentURL media="b"/></SegmentList>',
      ['i', 'a', 'b'],
    ],
    [
      'a list of ranges of one file',
      '<BaseURL>v.mp4</BaseURL><SegmentList><SegmentURL mediaRange="0-9"/><SegmentURL mediaRange="10-19"/></SegmentList>',
      ['v.mp4'],
    ],
    ['one file', '<BaseURL>v.mp4</BaseURL><SegmentBase indexRange="0-9"/>', ['v.mp4']],
    [
      'one file, and its initialisation in another',
      '<BaseURL>v.mp4</BaseURL><SegmentBase><Initialization sourceURL="i"/></SegmentBase>',
      ['i', 'v.mp4'],
    ],
    ['a folder is no file', '<BaseURL>v/</BaseURL>', []],
    ['a template wins over a file', '<SegmentBase/><SegmentTemplate duration="10" media="$Number$"/>', ['0']],
  ])('%s', (_, segments, expected, duration) => {
    expect(fragments(segments, duration)).toEqual(expected)
  })

  // With `d="0"` time never moves towards the film's end, so a billion repeats need a limit:
  // `checkLength` gives up past 300,000 fragments at the latest.
  test.each([
    ['no media', '<SegmentTemplate duration="4"/>'],
    ['no number', '<SegmentTemplate duration="4" media="a"/>'],
    ['numbers longer than a name', '<SegmentTemplate duration="1" media="$Number%99999999d$"/>'],
    ['no duration', '<SegmentTemplate media="$Number$"/>'],
    ['fragments without length', '<SegmentTemplate duration="0" media="$Number$"/>'],
    ['endless repeats', timeline('<S d="0" r="999999999"/>')],
  ])('a manifest is refused for %s', (_, segments) => {
    expect(() => fragments(segments)).toThrow()
  })
})

const WIDEVINE = 'urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed'

describe('what the window learns', () => {
  // The first set writes the Widevine scheme in capitals and has a key id but no box; the second
  // has a box and names its kind only on the representation. The last tells no kind at all, so it
  // must appear nowhere. `PT2M0.5S` is 120.5 seconds.
  const manifest = mpd(
    `<AdaptationSet lang="fr" contentType="video" mimeType="video/mp4">
       <ContentProtection schemeIdUri="urn:mpeg:dash:mp4protection:2011" cenc:default_KID="00112233-4455-6677-8899-aabbccddeeff"/>
       <ContentProtection schemeIdUri="URN:UUID:EDEF8BA9-79D6-4ACE-A3C8-27DCD51D21ED"/>
       <SegmentTemplate duration="4" media="$Number$"/>
       <Representation id="v1" bandwidth="1500000" width="1280" height="720"/>
     </AdaptationSet>
     <AdaptationSet>
       <ContentProtection schemeIdUri="${WIDEVINE}"><cenc:pssh>BOX</cenc:pssh></ContentProtection>
       <SegmentTemplate duration="4" media="$Number$"/>
       <Representation mimeType="audio/mp4" id="a1" bandwidth="128000" audioSamplingRate="48000"/>
     </AdaptationSet>
     <AdaptationSet mimeType="application/mp4" contentType="text" lang="en"><Representation id="t1"/></AdaptationSet>
     <AdaptationSet mimeType="application/mp4"><Representation id="neither"/></AdaptationSet>`,
    'PT2M0.5S',
  )

  test('representations with their texts, and the protection of their own set', () => {
    const video = {
      bandwidth: '1500000',
      id: 'v1',
      height: '720',
      lang: 'fr',
      width: '1280',
      durationInS: 120.5,
    }
    const audio = { audioSamplingRate: '48000', bandwidth: '128000', id: 'a1', durationInS: 120.5 }
    const text = { id: 't1', lang: 'en', durationInS: 120.5 }
    // The first three groups of the key id are stored backwards.
    const box = Buffer.from(
      '00000032' +
        '70737368' +
        '00000000' +
        'edef8ba979d64acea3c827dcd51d21ed' +
        '00000012' +
        '1210' +
        '33221100' +
        '5544' +
        '7766' +
        '8899aabbccddeeff',
      'hex',
    ).toString('base64')
    // The video box is built from `default_KID`, while the audio set's `BOX` is passed on as
    // written. The built one has hex 32, or 50 bytes: 4 for the size, 4 for the type, 4 for
    // version and flags, 16 for the system id, 4 for the data length and 18 of data, which end
    // with the 16 of the key id.
    expect(manifest.getJsonInfo()).toEqual({
      id: '42',
      audio: [audio],
      video: [video],
      text: [text],
      protections: {
        video: [{ ...video, protections: [{ schemeIdUri: WIDEVINE, cencPSSH: box }] }],
        audio: [{ ...audio, protections: [{ schemeIdUri: WIDEVINE, cencPSSH: 'BOX' }] }],
        text: [{ ...text, protections: [] }],
      },
    })
  })

  test('the player gets only what was chosen, each id under its own kind', () => {
    // `a1` is an audio id, so under video it matches nothing.
    const chosen = { video: ['v1', 'a1'], audio: [], text: ['t1'] }
    const local = parseManifestWithChoosenRepresentations(manifest, chosen)
    expect([...local.matchAll(/<Representation[^>]* id="(\w+)"/g)].map((match) => match[1])).toEqual([
      'v1',
      't1',
    ])
    // Sets left without a representation go too: two of the four remain.
    expect(local.match(/<AdaptationSet/g)).toHaveLength(2)
  })
})

describe('the manifest of a stored film leads nowhere else, and keeps all that the film needs:', () => {
  const far = 'http://far.test/'
  const xlink = `xmlns:xlink="http://www.w3.org/1999/xlink" xlink:href="${far}"`
  // All of this must vanish. The absolute `BaseURL` sits directly below the root, where
  // `localizeAddresses` removes it instead of turning its host into a folder.
  const elsewhere = [
    `<EventStream schemeIdUri="urn:mpeg:dash:event:callback:2015"><Event messageData="${far}"/></EventStream>`,
    '<InbandEventStream schemeIdUri="urn:mpeg:dash:event:callback:2015" value="1"/>',
    `<ContentSteering>${far}</ContentSteering><Location>${far}</Location><BaseURL>${far}</BaseURL>`,
    `<UTCTiming schemeIdUri="urn:mpeg:dash:utc:http-xsdate:2014" value="${far}"/>`,
    `<Metrics><Reporting xmlns:dvb="urn:dvb" dvb:reportingUrl="${far}"/></Metrics><later:Idea xmlns:later="urn:later"/>`,
  ].join('')
  const key = 'xmlns:cenc="urn:mpeg:cenc:2013" cenc:default_KID="00112233-4455-6677-8899-aabbccddeeff"'
  // Already in localized form, so it must come back unchanged. The leading `./` matters for the id
  // `//far.test/v`, which at the start of an address would name a host. The trick mode scheme
  // looks like an address but is only an identifier, so it stays.
  const period = (id: number) =>
    `<Period id="${id}"><AdaptationSet mimeType="video/mp4" lang="fr"><Label>Film</Label>` +
    `<ContentProtection schemeIdUri="${WIDEVINE}" ${key}><cenc:pssh>BOX</cenc:pssh></ContentProtection>` +
    '<EssentialProperty schemeIdUri="http://dashif.org/guidelines/trickmode" value="1"/>' +
    '<SegmentTemplate media="./$RepresentationID$/$Time$" initialization="./$RepresentationID$/i">' +
    '<SegmentTimeline><S t="0" d="2" r="4"/></SegmentTimeline></SegmentTemplate>' +
    '<Representation id="//far.test/v" bandwidth="9"/></AdaptationSet></Period>'
  const level =
    '<StreamIndex Type="video" Url="./{bitrate}/{start time}"><QualityLevel Bitrate="9"><CustomAttributes>' +
    '<Attribute Name="a" Value="b"/></CustomAttributes></QualityLevel><c d="20"><f i="0"/></c></StreamIndex>'

  test.each([
    [
      'DASH',
      (rest: string, link: string) => `<MPD type="static"${link}>${rest}${period(1)}${period(2)}</MPD>`,
    ],
    [
      'Smooth Streaming',
      (rest: string, link: string) =>
        `<SmoothStreamingMedia Duration="9"${link}>${rest}${level}</SmoothStreamingMedia>`,
    ],
  ])('%s', (_, write) => {
    // The second id is the Smooth Streaming one: type, underscore and `Index`, which this
    // `QualityLevel` lacks. An id that fits nothing is ignored, so one choice serves both formats.
    const chosen = { video: ['//far.test/v', 'video_'], audio: [], text: [] }
    const local = (text: string) =>
      parseManifestWithChoosenRepresentations(new Manifest(text, ADDRESS, '42'), chosen)
    // The text must match to the letter. Only the `xmlns:xlink` declaration may remain, since it
    // just names a prefix; a leftover `xlink:href` would fail the comparison.
    expect(local(write(elsewhere, ` ${xlink}`)).replace(/ xmlns:xlink="[^"]*"/, '')).toBe(write('', ''))
  })
})

describe('a manifest fetched from its address', () => {
  const http = createHttpClient()
  let host: string
  const server = createServer((request, response) => {
    const text =
      '<MPD><Period><AdaptationSet mimeType="video/mp4"><Representation id="é"/></AdaptationSet></Period></MPD>'
    // `é` has different bytes in the two encodings, so wrong decoding would spoil the id. The 404
    // answer carries a valid manifest too, so the refusal has to come from the status and not from
    // the text.
    if (request.url === '/utf16.mpd') response.end(Buffer.from(`\uFEFF${text}`, 'utf16le'))
    else if (request.url === '/utf8.mpd') response.end(text)
    else response.writeHead(404).end(text)
  })
  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
    host = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  })
  afterAll(() => server.close())

  test.each(['utf8.mpd', 'utf16.mpd'])('%s', async (name) => {
    const text = await fetchManifest(`${host}/${name}`, http)
    expect(new Manifest(text, ADDRESS, '42').getJsonInfo().video).toEqual([{ id: 'é' }])
  })

  test('is refused when it is missing', async () => {
    await expect(fetchManifest(`${host}/missing.mpd`, http)).rejects.toThrow(
      'MANIFEST LOAD FAILURE Not Found',
    )
  })
})

test('text that is no manifest is refused', () => {
  expect(() => new Manifest('<MPD><Period></MPD>', ADDRESS, '42')).toThrow()
  expect(() => new Manifest('', ADDRESS, '42')).toThrow()
})

test('a Smooth Streaming manifest reads like the others', () => {
  const rights = Buffer.from(
    '<WRMHEADER><DATA><KID>MyIRAFVEd2aImaq7zN3u/w==</KID></DATA></WRMHEADER>',
    'utf16le',
  )
  const record = (type: number, value: Buffer) => {
    const head = Buffer.alloc(4)
    head.writeUInt16LE(type, 0)
    head.writeUInt16LE(value.length, 2)
    return Buffer.concat([head, value])
  }
  // The six bytes before the records stay zero, so the reader can't depend on a length or count
  // there. The record of type 3 comes first and has to be passed over to reach the rights in type
  // 1.
  const header = Buffer.concat([
    Buffer.alloc(6),
    record(3, Buffer.from('other')),
    record(1, rights),
  ]).toString('base64')
  // The line break inside the base64 text must not survive: `cencPSSH` is compared with the
  // unbroken `header`.
  const manifest = new Manifest(
    `<SmoothStreamingMedia Duration="100000000" TimeScale="1">
      <StreamIndex Type="video" QualityLevels="2" Url="QualityLevels({bitrate})/Fragments(video={start time})">
        <QualityLevel Index="0" Bitrate="1500000" MaxWidth="1280" MaxHeight="720"/>
        <QualityLevel Index="1" Bitrate="500000" MaxWidth="640" MaxHeight="360"/>
        <c d="20"/><c d="20" r="2"/><c t="80"/>
      </StreamIndex>
      <Protection><ProtectionHeader>${header.slice(0, 20)}\r\n${header.slice(20)}</ProtectionHeader></Protection>
    </SmoothStreamingMedia>`,
    'https://vod.test/film.ism/Manifest',
    '42',
  )

  const [first] = manifest.getVideoRepresentations()[0]?.representationColl ?? []
  // In Smooth Streaming `r` is the total, so `r="2"` gives 20 and 40, where DASH would give three
  // fragments. The gap before `t="80"` stays a gap.
  expect(first?.segmentInformation.mediaUrls.map(({ localPath }) => localPath)).toEqual([
    'QualityLevels(1500000)/Fragments(video=0)',
    'QualityLevels(1500000)/Fragments(video=20)',
    'QualityLevels(1500000)/Fragments(video=40)',
    'QualityLevels(1500000)/Fragments(video=80)',
  ])
  const [record0] = manifest.getJsonInfo().protections.video
  expect(record0).toMatchObject({
    id: 'video_0',
    bandwidth: '1500000',
    width: '1280',
    lang: 'und',
    durationInS: 10,
  })
  expect(record0?.protections[0]?.cencPSSH).toBe(header)
  const box = Buffer.from(record0?.protections[1]?.cencPSSH ?? '', 'base64')
  // The key id follows 32 bytes of box fields and 2 bytes of data, hence 34. Its source is the
  // `KID` in the rights record, as the manifest names it nowhere else.
  expect(box.subarray(34).toString('hex')).toBe('00112233445566778899aabbccddeeff')

  // Only the quality with index 1 is left, but the timeline it shares with index 0 has to stay.
  const local = parseManifestWithChoosenRepresentations(manifest, { video: ['video_1'], audio: [], text: [] })
  expect(local.match(/<QualityLevel [^>]*Index="\d"/g)).toHaveLength(1)
  expect(local).toContain('<c t="80"/>')
})
