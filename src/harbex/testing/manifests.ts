/** A title with a picture in three qualities, two languages and subtitles; two seconds to a fragment. */
export function dashManifest({ fragments = 3, mpdBase = '' } = {}): string {
  // The r attribute counts repeats after the first S, so it is one less than the fragments. Three
  // fragments give an r of 2 and the times 0, 2 and 4, hence v2/0.m4s, v2/2.m4s and v2/4.m4s. With
  // another timescale d grows along, and a fragment still lasts two seconds.
  const template = (timescale = 1) => `
    <SegmentTemplate timescale="${timescale}" initialization="$RepresentationID$/init.mp4"
        media="$RepresentationID$/$Time$.m4s">
      <SegmentTimeline><S t="0" d="${2 * timescale}" r="${fragments - 1}"/></SegmentTimeline>
    </SegmentTemplate>`
  return `<?xml version="1.0" encoding="UTF-8"?>
<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" xmlns:cenc="urn:mpeg:cenc:2013" type="static"
    mediaPresentationDuration="PT${2 * fragments}S">
  ${mpdBase && `<BaseURL>${mpdBase}</BaseURL>`}
  <Period>
    <AdaptationSet contentType="video" mimeType="video/mp4">
      <ContentProtection schemeIdUri="urn:uuid:edef8ba9-79d6-4ace-a3c8-27dcd51d21ed">
        <cenc:pssh>cHNzaA==</cenc:pssh>
      </ContentProtection>${template()}
      <Representation id="v1" bandwidth="1500000" width="640" height="360"/>
      <Representation id="v2" bandwidth="2500000" width="1280" height="720"/>
      <Representation id="v3" bandwidth="5100000" width="1920" height="1080"/>
    </AdaptationSet>
    <AdaptationSet contentType="audio" mimeType="audio/mp4" lang="fr">${template()}
      <Representation id="a-fr" bandwidth="128000" audioSamplingRate="48000"/>
    </AdaptationSet>
    <AdaptationSet contentType="audio" mimeType="audio/mp4" lang="en">${template()}
      <Representation id="a-en" bandwidth="128000" audioSamplingRate="48000"/>
    </AdaptationSet>
    <AdaptationSet contentType="text" mimeType="application/mp4" lang="fr">${template()}
      <Representation id="t-fr" bandwidth="1000"/>
    </AdaptationSet>
  </Period>
</MPD>`
}

/** Four of the representations in `dashManifest`. */
export const chosen = { video: ['v2'], audio: ['a-fr', 'a-en'], text: ['t-fr'] }

/** One fragment of one picture, with `BaseURL`s at every level where one is given. */
export function manifestWithBases(
  bases: Partial<Record<'mpd' | 'period' | 'set' | 'representation', string>>,
  segments = '<SegmentTemplate duration="4" startNumber="0" initialization="i.mp4" media="s/$Number$.m4s"/>',
  id = 'v1',
): string {
  // Only an undefined address leaves the element out. Any string makes a BaseURL, even an empty
  // one.
  const base = (address?: string) => (address === undefined ? '' : `<BaseURL>${address}</BaseURL>`)
  // v0 comes first and has a base of its own, so whoever takes the first Representation instead of
  // the one with the given id ends up below other/.
  return `<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" mediaPresentationDuration="PT4S">${base(bases.mpd)}
    <Period>${base(bases.period)}<AdaptationSet mimeType="video/mp4">${base(bases.set)}
      <Representation id="v0" bandwidth="1"><BaseURL>other/</BaseURL>${segments}</Representation>
      <Representation id="${id}" bandwidth="1500000">${base(bases.representation)}${segments}</Representation>
    </AdaptationSet></Period>
  </MPD>`
}

/** What a player requests when it reads such a manifest at `address`: every element's first `BaseURL` counts. */
export function addressesOf(manifest: string, address: string): string[] {
  // A BaseURL counts only directly behind the start tag, with nothing but white space between. An
  // element without one still matches and gives undefined.
  const steps = manifest.matchAll(
    /<(MPD|Period|AdaptationSet|Representation)[^>]*>\s*(?:<BaseURL>(.*?)<\/BaseURL>)?/g,
  )
  // Each element is taken to lie within the one before, which holds for one element per level.
  // From /a/film.mpd the bases b/ and c/ lead to /a/b/ and then to /a/b/c/.
  const base = [...steps].reduce(
    (outer, [, , inner]) => new URL(inner?.trim() ?? '', outer),
    new URL(address),
  )
  const files = [...manifest.matchAll(/(?:media|initialization)="(.*?)"/g)].map(([, file]) => file ?? '')
  const [, id = ''] = /<Representation id="(.*?)"/.exec(manifest) ?? []
  // Without a template the base itself is the one address. Otherwise s/$Number$.m4s below /a/b/
  // becomes /a/b/s/0.m4s.
  return (files.length > 0 ? files : ['']).map(
    (file) => new URL(file.replace('$Number$', '0').replace('$RepresentationID$', id), base).href,
  )
}
