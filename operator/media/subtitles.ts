/** Subtitles as fragments: each holds one TTML text in an MP4 box, with the lines of its stretch of the film. */
import { escape } from '../typography'
import { box, fullBox, u16, u32 } from './boxes'
import type { Track } from './track-file'

/**
 * Turns timed lines into a `Track` of the same shape that `cutTrack` gives for stored files, so
 * that both can be published alike. `subtitleTrack` cuts the film into stretches, has `ttml` write
 * the document of each and `fragment` wrap it, while `initSegment` describes the track once for
 * all of them. The pieces must agree on the millisecond `timescale` and on track number 1.
 */
export interface Line {
  /** Seconds. */
  from: number
  to: number
  text: string
}

const timescale = 1000
const zeros = (length: number) => Buffer.alloc(length)
const matrix = u32(0x10000, 0, 0, 0, 0x10000, 0, 0, 0, 0x40000000)

/** A line must lie within one stretch of `every` seconds. */
export function subtitleTrack(lines: readonly Line[], language: string, seconds: number, every: number): Track {
  const fragments = Array.from({ length: Math.ceil(seconds / every) }, (_, i) => {
    const [from, to] = [i * every, Math.min(seconds, (i + 1) * every)]
    // A line goes by its start alone: with stretches of 8 seconds, one that starts at 8 belongs to
    // the second. A stretch without lines still gets a document, so that the fragments follow each
    // other without a gap.
    const text = ttml(
      lines.filter((line) => line.from >= from && line.from < to),
      language,
    )
    const duration = (to - from) * timescale
    return { time: from * timescale, duration, bytes: fragment(i + 1, from * timescale, duration, text) }
  })
  return { timescale, init: initSegment(language), fragments }
}

function ttml(lines: readonly Line[], language: string): Buffer {
  // Times count from the start of the film, not of the fragment: 8.5 becomes `00:00:08.500`, cut
  // out of an ISO date.
  const clock = (time: number) => new Date(time * 1000).toISOString().slice(11, 23)
  const paragraphs = lines.map(
    ({ from, to, text }) =>
      `<p begin="${clock(from)}" end="${clock(to)}" region="low"><span style="plain">${escape(text)}</span></p>`,
  )
  return Buffer.from(
    `<?xml version="1.0" encoding="UTF-8"?>
<tt xmlns="http://www.w3.org/ns/ttml" xmlns:tts="http://www.w3.org/ns/ttml#styling" xmlns:ttp="http://www.w3.org/ns/ttml#parameter" ttp:timeBase="media" ttp:cellResolution="32 15" xml:lang="${language}">
<head>
<styling><style xml:id="plain" tts:color="white" tts:fontFamily="sansSerif" tts:fontSize="100%" tts:backgroundColor="#000000a0"/></styling>
<layout><region xml:id="low" tts:origin="10% 70%" tts:extent="80% 22%" tts:displayAlign="after" tts:textAlign="center"/></layout>
</head>
<body><div>${paragraphs.join('')}</div></body>
</tt>`,
  )
}

function fragment(number: number, time: number, duration: number, text: Buffer): Buffer {
  const header = (offset: number) =>
    box(
      'moof',
      fullBox('mfhd', 0, 0, u32(number)),
      box(
        'traf',
        fullBox('tfhd', 0, 0x020000, u32(1)),
        fullBox('tfdt', 0, 0, u32(time)),
        // One sample: place of the text, then duration and size.
        fullBox('trun', 0, 0x301, u32(1, offset, duration, text.length)),
      ),
    )
  // The offset of the text depends on the length of the header that holds it. It takes four bytes
  // whatever its value, so a first pass with 0 gives the length; the 8 are the size and type that
  // open `mdat`.
  return Buffer.concat([header(header(0).length + 8), box('mdat', text)])
}

function initSegment(language: string): Buffer {
  // Three lowercase letters of five bits each: `fre` gives 6, 18 and 5, packed to 6725.
  const packed = [...language].reduce((bits, letter) => (bits << 5) | (letter.charCodeAt(0) - 0x60), 0)
  const text = (value: string) => Buffer.from(`${value}\0`, 'latin1')
  // The sample tables are empty because the samples come in the fragments, which `mvex` announces.
  // Its defaults for duration and size are 0, so each `trun` must bring its own.
  return Buffer.concat([
    box('ftyp', Buffer.from('iso6'), u32(0), Buffer.from('iso6dash')),
    box(
      'moov',
      fullBox('mvhd', 0, 0, u32(0, 0, timescale, 0, 0x10000), u16(0x100), zeros(10), matrix, zeros(24), u32(2)),
      box(
        'trak',
        fullBox('tkhd', 0, 3, u32(0, 0, 1, 0, 0), zeros(16), matrix, zeros(8)),
        box(
          'mdia',
          fullBox('mdhd', 0, 0, u32(0, 0, timescale, 0), u16(packed, 0)),
          fullBox('hdlr', 0, 0, u32(0), Buffer.from('subt'), zeros(12), text('Subtitles')),
          box(
            'minf',
            fullBox('sthd', 0, 0),
            box('dinf', fullBox('dref', 0, 0, u32(1), fullBox('url ', 0, 1))),
            box(
              'stbl',
              fullBox(
                'stsd',
                0,
                0,
                u32(1),
                box('stpp', zeros(6), u16(1), text('http://www.w3.org/ns/ttml'), text(''), text('')),
              ),
              fullBox('stts', 0, 0, u32(0)),
              fullBox('stsc', 0, 0, u32(0)),
              fullBox('stsz', 0, 0, u32(0, 0)),
              fullBox('stco', 0, 0, u32(0)),
            ),
          ),
        ),
      ),
      box('mvex', fullBox('trex', 0, 0, u32(1, 1, 0, 0, 0))),
    ),
  ])
}
