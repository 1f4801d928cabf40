/*
 * Checks the drawn posters as texts: that they parse as XML, keep titles as plain text and depend
 * on nothing but their description. Covers and banners are drawn for each motif in each palette.
 */
import { DOMParser } from '@xmldom/xmldom'
import { describe, expect, it } from 'vitest'
import type { Art } from './index'
import { drawBanner, drawCover, motifs, palettes } from './index'

const art: Art = { title: 'Le Phare', motif: 'lighthouse', palette: 'ocean', seed: 1 }

/** Throws at the first fault of the markup. */
const parse = (svg: string) =>
  new DOMParser({
    // The level is ignored, so a mere warning fails the test too.
    onError: (_, message) => {
      throw new Error(message)
    },
  }).parseFromString(svg, 'image/svg+xml')

describe('posters', () => {
  it.each(motifs)('%s is sound markup in every palette, without a number that went wrong', (motif) => {
    for (const [seed, palette] of palettes.entries())
      for (const draw of [drawCover, drawBanner]) {
        const svg = draw({ ...art, motif, palette, seed })
        expect(parse(svg).documentElement?.localName).toBe('svg')
        // A failed calculation still leaves well-formed markup, which the parser accepts, so the
        // text itself is searched.
        expect(svg).not.toMatch(/NaN|undefined|Infinity|\[object/)
      }
  })

  it('keep whatever stands in a title as text', () => {
    const title = '<script>alert("x")</script> & Cie'
    const text = parse(drawCover({ ...art, title, tagline: '<b>', credits: ['A & B'] }))
    expect(text.getElementsByTagName('script')).toHaveLength(0)
    // Reading the title back unchanged shows that it was escaped exactly once.
    expect(text.getElementsByTagName('title')[0]?.textContent).toBe(title)
  })

  it('are the same for the same description and others for another seed', () => {
    expect(drawCover(art)).toBe(drawCover({ ...art }))
    expect(drawCover(art)).not.toBe(drawCover({ ...art, seed: 2 }))
  })
})
