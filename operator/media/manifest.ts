/** DASH manifests of the media host. */
import { fullBox, u32 } from './boxes'

export interface Representation {
  id: string
  bandwidth: number
  codecs: string
  /** Video only. */
  width?: number
  height?: number
}

/**
 * The representations of a set share one timeline, so their fragments must all start at the same
 * times.
 */
export interface AdaptationSet {
  contentType: 'video' | 'audio' | 'text'
  language?: string
  timescale: number
  /** Durations of the fragments, one after the other from 0 on, in units of the timescale. */
  durations: readonly number[]
  representations: readonly Representation[]
}

export interface Manifest {
  seconds: number
  sets: readonly AdaptationSet[]
  /** 32 hex digits; null when nothing is encrypted. Text never is. */
  keyId: string | null
}

const mimeTypes = { video: 'video/mp4', audio: 'audio/mp4', text: 'application/mp4' }

/**
 * Both paths serve two uses: with real values they name a file, such as `video-720/0.m4s`, and
 * with DASH placeholders they become the templates that a player fills in. They are relative to
 * the manifest's own address.
 */
export const initPath = (representation: string) => `${representation}/init.mp4`
export const fragmentPath = (representation: string, time: number | string) => `${representation}/${time}.m4s`

/**
 * Numbers the sets from 1 in the order given. A text set is passed no key id, so it carries no
 * protection even in an encrypted title.
 */
export function writeManifest({ seconds, sets, keyId }: Manifest): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" xmlns:cenc="urn:mpeg:cenc:2013" type="static" profiles="urn:mpeg:dash:profile:isoff-live:2011" minBufferTime="PT4S" mediaPresentationDuration="PT${seconds}S">
  <Period id="1" start="PT0S">
${sets.map((set, i) => writeSet(set, i + 1, set.contentType === 'text' ? null : keyId)).join('\n')}
  </Period>
</MPD>
`
}

/**
 * The optional parts are empty strings when absent. The protection block brings its own final line
 * break, which is why the role follows it on the same template line.
 */
function writeSet(set: AdaptationSet, id: number, keyId: string | null): string {
  const { contentType, language, timescale, durations, representations } = set
  const lang = language ? ` lang="${language}"` : ''
  const role = contentType === 'text' ? 'subtitle' : 'main'
  return `    <AdaptationSet id="${id}" contentType="${contentType}" mimeType="${mimeTypes[contentType]}"${lang} segmentAlignment="true" startWithSAP="1">
${keyId ? protection(keyId) : ''}      <Role schemeIdUri="urn:mpeg:dash:role:2011" value="${role}"/>
      <SegmentTemplate timescale="${timescale}" initialization="${initPath('$RepresentationID$')}" media="${fragmentPath('$RepresentationID$', '$Time$')}">
        <SegmentTimeline>
${timeline(durations)}
        </SegmentTimeline>
      </SegmentTemplate>
${representations.map(writeRepresentation).join('\n')}
    </AdaptationSet>`
}

function writeRepresentation({ id, bandwidth, codecs, width, height }: Representation): string {
  // The size is written only when both numbers are there, which leaves it out for sound and text.
  const picture = width && height ? ` width="${width}" height="${height}"` : ''
  return `      <Representation id="${id}" bandwidth="${bandwidth}" codecs="${codecs}"${picture}/>`
}

/** Equal neighbours share a line: `r` says how often it repeats. */
function timeline(durations: readonly number[]): string {
  // Only neighbours are merged, since the order gives the start times: durations 4, 4, 4, 2 become
  // a run of three and a run of one.
  const runs: { duration: number; count: number }[] = []
  for (const duration of durations) {
    const last = runs.at(-1)
    if (last?.duration === duration) last.count++
    else runs.push({ duration, count: 1 })
  }
  return runs
    .map(({ duration, count }, i) => {
      // `r` counts the repeats after the first, so three equal fragments give `r` 2. Only the
      // first entry states a time; a player adds up the rest, and `$Time$` in the fragment's path
      // is that sum.
      const repeat = count > 1 ? ` r="${count - 1}"` : ''
      return `          <S${i === 0 ? ' t="0"' : ''} d="${duration}"${repeat}/>`
    })
    .join('\n')
}

/**
 * Announces the encryption twice: once for any player, with the key id, and once for Widevine,
 * with its box in base64. The pattern turns 32 digits into groups of 8, 4, 4, 4 and 12; an id of
 * another length would pass through ungrouped.
 */
function protection(keyId: string): string {
  const groups = keyId.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
  return `      <ContentProtection schemeIdUri="urn:mpeg:dash:mp4protection:2011" value="cenc" cenc:default_KID="${groups}"/>
      <ContentProtection schemeIdUri="urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed" value="Widevine">
        <cenc:pssh>${widevineBox(keyId).toString('base64')}</cenc:pssh>
      </ContentProtection>
`
}

/** The box by which Widevine learns the key to ask for: 50 bytes, whose last 18 name one key. */
const widevineBox = (keyId: string) =>
  fullBox(
    'pssh',
    0,
    0,
    Buffer.from('edef8ba979d64acea3c827dcd51d21ed', 'hex'),
    u32(18),
    Buffer.from([0x12, 0x10]),
    Buffer.from(keyId, 'hex'),
  )
