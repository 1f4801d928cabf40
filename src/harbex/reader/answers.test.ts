/*
 * Builds small manifests out of strings, has `answers.links` read them, and compares the local
 * files that come back. `track` and `period` write the markup, and `filesOf` wraps it, asks for
 * the links and joins their paths into one line. The first table lists manifests that make a whole
 * film, with the files expected; the second lists manifests that must be refused, with a part of
 * the error's message. The answers run in the test's own thread, so errors arrive without the
 * prefix of `ManifestReader`.
 */
import { relative } from 'node:path'
import { describe, expect, test } from 'vitest'
import { answers } from './answers'

interface Track {
  /** Of the representation; its first letter tells the kind. */
  id: string
  /**
   * French when left out, so language tells tracks apart only where a case sets it, as with "a-en"
   * and "a-fr".
   */
  lang?: string
  /**
   * Periods are matched by it when ids differ: after a track with 5, the case with 2, 6 and 9
   * expects the one with 6.
   */
  bandwidth?: number
  /**
   * The part before the dot decides a match: "avc1.64001f" goes on in "avc1.4d401f", not in the
   * "hvc1.1" track that has the same id.
   */
  codecs?: string
  /** Segment information of the representation, and of its set. */
  own?: string
  /**
   * What `own` says wins over this. With `startNumber` 7 there and `duration` 4 here, 8 seconds
   * give the files 7 and 8.
   */
  common?: string
}

/**
 * Fragments of 4 seconds, the last one possibly shorter: a period from 12 to 18 gives two. The
 * explicit `startNumber` matters, because DASH counts from 1 without it, and that is refused
 * below.
 */
const numbers = '<SegmentTemplate duration="4" startNumber="0" media="$RepresentationID$-$Number$"/>'
/**
 * A single fragment from 0 to `second`. Without a `t` its time is 0, so the file is "v-0" however
 * long it lasts.
 */
const until = (second: number) =>
  `<SegmentTemplate media="$RepresentationID$-$Time$"><SegmentTimeline><S d="${second}"/></SegmentTimeline></SegmentTemplate>`

const inOneFile = (address: string, initialization: string) =>
  `<BaseURL>${address}</BaseURL><SegmentBase><Initialization ${initialization}/></SegmentBase>`

const kinds: Record<string, string> = { v: 'video', a: 'audio', t: 'text' }
/**
 * Each track gets a set of its own, so a case can use one id twice in a period. Values go in
 * unescaped.
 */
const track = ({ id, lang = 'fr', bandwidth = 1, codecs = '', own = numbers, common = '' }: Track) =>
  `<AdaptationSet contentType="${kinds[id.charAt(0)]}" lang="${lang}">${common}
    <Representation id="${id}" bandwidth="${bandwidth}" codecs="${codecs}">${own}</Representation></AdaptationSet>`

const period = (attributes: string, ...tracks: Track[]) =>
  `<Period ${attributes}>${tracks.map(track).join('')}</Period>`

/** The files of the film "v", "a" and "t", in the order in which they are fetched. */
function filesOf(periods: string, length = ''): string {
  // Without a `length` the attribute is missing altogether, and the periods themselves must tell
  // how long the film is.
  const text = `<MPD ${length && `mediaPresentationDuration="PT${length}S"`}>${periods}</MPD>`
  // Id and address stay the same from case to case. The manifest kept by `answers` is replaced
  // because the text differs.
  const source = { id: '42', url: 'https://vod.test/film.mpd', text }
  // These ids are looked up even where a film lacks such a track: a film of "v" alone passes.
  const lists = answers.links(source, { video: ['v'], audio: ['a'], text: ['t'] }, '/film')
  const links = lists.flatMap((list) => JSON.parse(list) as { localUrl: string }[])
  return links.map(({ localUrl }) => relative('/film', localUrl)).join(' ')
}

const v = { id: 'v' }

// Each row has a title, the periods, the expected files and, if needed, the film's seconds. In the
// second row the periods last 8, 4 and 6 of 18 seconds, which makes two, one and two fragments.
describe('a download has all fragments of', () => {
  test.each<[string, string, string, string?]>([
    ['a film whose only period tells how long it is', period('duration="PT8S"', v), 'v-0 v-1'],
    [
      'periods that last as long as they say, up to the next one, and to the end',
      period('duration="PT8S"', v) +
        period('', { ...v, own: numbers.replace('media="', 'media="2') }) +
        period('start="PT12S"', { ...v, own: numbers.replace('media="', 'media="3') }),
      'v-0 v-1 2v-0 3v-0 3v-1',
      '18',
    ],
    [
      'a film whose templates complete each other',
      period('', {
        ...v,
        own: '<SegmentTemplate media="$Number$" startNumber="7"/>',
        common: '<SegmentTemplate media="no" duration="4" initialization="$RepresentationID$-i"/>',
      }),
      'v-i 7 8',
      '8',
    ],
    [
      'a film whose lists complete each other',
      period('', {
        ...v,
        own: '<SegmentList><SegmentURL media="1"/></SegmentList>',
        common: '<SegmentList><Initialization sourceURL="i"/></SegmentList>',
      }),
      'i 1',
      '4',
    ],
    [
      'periods that name their tracks differently',
      period('duration="PT4S"', { ...v, bandwidth: 5 }, { id: 'a' }) +
        period(
          'duration="PT4S"',
          { id: 'v-low', bandwidth: 2 },
          { id: 'v-mid', bandwidth: 6 },
          { id: 'v-top', bandwidth: 9 },
          { id: 'a-en', lang: 'en' },
          { id: 'a-fr', bandwidth: 3 },
        ),
      'v-0 v-mid-0 a-0 a-fr-0',
    ],
    [
      'periods that use the same id for another codec, or write a codec in more detail',
      period(
        'duration="PT4S"',
        { ...v, codecs: 'avc1.64001f' },
        { id: 'v2', codecs: 'hvc1.1' },
        { id: 't', codecs: 'stpp' },
      ) +
        period(
          'duration="PT4S"',
          { ...v, codecs: 'hvc1.1' },
          { id: 'v3', codecs: 'avc1.4d401f' },
          { id: 't', codecs: 'stpp.ttml' },
          { id: 't2', codecs: 'stpp' },
        ),
      'v-0 v3-0 t-0',
    ],
    [
      'a track that shares its id with one in another codec',
      period('', { ...v, codecs: 'hvc1.1' }, { ...v, codecs: 'avc1.4d401f', own: numbers.replace('-', '+') }),
      'v-0 v+0',
      '4',
    ],
    [
      'periods that play from one file, each with a signature of its own',
      period('duration="PT4S"', { ...v, own: '<BaseURL>v.mp4?sign=1</BaseURL>' }) +
        period('duration="PT4S"', { ...v, own: '<BaseURL>v.mp4?sign=2</BaseURL>' }),
      'v.mp4',
    ],
    [
      'a film in one file per track, each range with a signature of its own',
      period(
        '',
        {
          ...v,
          own: `<SegmentList><Initialization sourceURL="v.mp4?sign=1" range="0-7"/>
            <SegmentURL media="v.mp4?sign=2" mediaRange="8-15"/>
            <SegmentURL media="v.mp4?sign=3" mediaRange="16-23"/></SegmentList>`,
        },
        { id: 'a', own: inOneFile('a.mp4?sign=2', 'sourceURL="a.mp4?sign=1" range="0-7"') },
      ),
      'v.mp4 a.mp4',
      '4',
    ],
    [
      'a film in one file, of which each track signs its part',
      period(
        '',
        { ...v, own: inOneFile('film.mp4?sign=1', 'range="0-7"') },
        { id: 'a', own: inOneFile('film.mp4?sign=2', 'range="90-97"') },
      ),
      'film.mp4',
      '4',
    ],
    [
      'a film whose subtitles are told apart by their queries',
      period(
        '',
        v,
        { id: 't', own: '<BaseURL>t.vtt?fr</BaseURL>' },
        { id: 't', own: '<BaseURL>t.vtt?en</BaseURL>' },
      ),
      'v-0 t.vtt',
      '4',
    ],
    [
      'a film with silent credits, and subtitles that end before them',
      period('', { ...v, own: until(590) }, { id: 'a', own: until(500) }, { id: 't', own: until(9) }),
      'v-0 a-0 t-0',
      '600',
    ],
    [
      'a film with a silent period',
      period('duration="PT4S"', v, { id: 'a' }) +
        period('duration="PT4S"', { ...v, own: numbers.replace('media="', 'media="2') }),
      'v-0 2v-0 a-0',
    ],
  ])('%s', (_, periods, files, length) => {
    // Compares the whole line, so a file that is missing, repeated or out of order fails the case.
    expect(filesOf(periods, length)).toBe(files)
  })
})

// The third column is text from the error here. Picture that stops at 300 of 600 seconds is
// refused, while 590 of 600 passes above.
test.each<[string, string, string, string?]>([
  ['nothing tells how long it is', period('', v), 'how long'],
  ['its picture ends half-way', period('', { ...v, own: until(300) }, { id: 'a' }), '300 of 600', '600'],
  ['its sound hardly begins', period('', v, { id: 'a', own: until(4) }), '4 of 600', '600'],
  ['a period lies elsewhere', period('duration="PT4S"', v) + '<Period duration="PT4S"/>', 'Period 2'],
  ['a track has no files', period('', v, { id: 't', own: '<BaseURL>t/</BaseURL>' }), '"t"', '4'],
  [
    'it is numbered along a timeline',
    period('', { ...v, own: until(4).replace('Time', 'Number%05d') }),
    '$Number%05d$',
    '4',
  ],
  [
    'its subtitles begin later',
    period('', v, { id: 't', own: until(2).replace('<S ', '<S t="8" ') }),
    'begins with 8, not with 0',
    '9',
  ],
  [
    'a player counts from 1',
    period('', { ...v, own: numbers.replace('startNumber="0"', '') }),
    'with 1',
    '4',
  ],
  [
    'only queries tell its files apart',
    period('', { ...v, own: numbers.replace('-', '?') }),
    'one file',
    '8',
  ],
  [
    'only queries tell the files of its tracks apart',
    period(
      '',
      { ...v, own: inOneFile('film.mp4?v', 'range="0-7"') },
      { id: 'a', own: inOneFile('film.mp4?a', 'range="0-6"') },
    ),
    'one file',
    '4',
  ],
])('a download does not start when %s', (_, periods, reason, length) => {
  // `toThrow` looks for `reason` within the message, so a manifest refused on other grounds does
  // not pass by accident.
  expect(() => filesOf(periods, length)).toThrow(reason)
})
