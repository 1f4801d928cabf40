/** Film posters of our own, drawn as SVG texts. Serve them as `image/svg+xml`. */
import { escape } from '../typography'
import { grain } from './grain'
import { setLine, setTitle } from './lettering'
import type { Motif, Scene } from './motifs'
import { scenes } from './motifs'
import type { Palette } from './palettes'
import { colours, isDark, mix } from './palettes'
import { disc, rect } from './shapes'
import { Stage } from './stage'

export { motifs } from './motifs'
export type { Motif } from './motifs'
export { palettes } from './palettes'
export type { Palette } from './palettes'

export interface Art {
  title: string
  motif: Motif
  palette: Palette
  /** Any whole number: the same description gives the same picture, another seed another arrangement. */
  seed: number
  /** Small line above the title, for instance a tag line or "Saison 2". */
  tagline?: string
  /** Names of the people who made it, most important first. */
  credits?: readonly string[]
}

/** Portrait poster, 600 by 800: the proportion of the frames that show it. */
export function drawCover(art: Art): string {
  const [width, height] = [600, 800]
  const stage = new Stage(width, height, colours[art.palette], width / 2, art.seed)
  const scene: Scene = scenes[art.motif]
  const picture = scene.draw(stage)
  const { near, light, accent, sky } = stage.colours
  const face = stage.pick(...scene.faces)
  const limits = { size: 112, height: 178 }
  const names = (art.credits ?? []).slice(0, 3).join('  ·  ')
  const place = { x: width / 2, width: 500, anchor: 'middle', fill: light } as const
  const credits = names ? setLine(names, 772, 13, { ...place, fill: mix(light, near, 0.2) }) : ''

  if (scene.isTitleHigh) {
    const isNight = isDark(mix(sky[0], sky[1], 0.3))
    const ink = isNight ? light : near
    const title = setTitle(art.title, face, { ...place, fill: ink }, limits)
    const top = art.tagline ? 62 : 36
    return sheet(art, stage, [
      picture,
      rect(0, 0, width, 330, stage.fade([sky[0], 0.9], [sky[0], 0.6], [sky[0], 0])),
      art.tagline
        ? setLine(art.tagline, 50, 17, { ...place, fill: isNight ? mix(accent, light, 0.25) : near })
        : '',
      title.at(top),
      rect(0, 690, width, 110, stage.fade([near, 0], [near, 0.9])),
      credits,
    ])
  }

  const title = setTitle(art.title, face, place, limits)
  const top = (names ? 740 : 764) - title.height
  return sheet(art, stage, [
    rect(0, 0, width, height, near),
    // Moved up a little, so that the title covers the ground and not what stands on it.
    `<g transform="translate(0 -64)">${picture}</g>`,
    rect(0, top - 120, width, height - top + 120, stage.fade([near, 0], [near, 0.85], [near, 1])),
    art.tagline ? setLine(art.tagline, top - 12, 17, { ...place, fill: mix(accent, light, 0.25) }) : '',
    title.at(top),
    credits,
  ])
}

/** Wide picture, 1600 by 900, with the title at the left. */
export function drawBanner(art: Art): string {
  const [width, height] = [1600, 900]
  const stage = new Stage(width, height, colours[art.palette], width * 0.69, art.seed)
  const scene: Scene = scenes[art.motif]
  const picture = scene.draw(stage)
  const { near, light, accent } = stage.colours
  const face = stage.pick(...scene.faces)
  const place = { x: 96, width: 620, anchor: 'start', fill: light } as const
  const title = setTitle(art.title, face, place, { size: 150, height: 380 })
  const top = height * 0.5 - title.height / 2
  const names = (art.credits ?? []).slice(0, 3).join('  ·  ')
  return sheet(art, stage, [
    picture,
    rect(0, 0, width * 0.66, height, stage.sweep([near, 0.94], [near, 0.78], [near, 0])),
    art.tagline ? setLine(art.tagline, top - 16, 26, { ...place, fill: mix(accent, light, 0.25) }) : '',
    title.at(top),
    names ? setLine(names, top + title.height + 62, 20, { ...place, fill: mix(light, near, 0.2) }) : '',
  ])
}

function sheet(art: Art, stage: Stage, parts: readonly string[]): string {
  const { width, height } = stage
  const shade = stage.glow(['#000000', 0], ['#000000', 0], ['#000000', 0.34])
  const vignette = disc(width / 2, height / 2, Math.hypot(width, height) * 0.56, shade)
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">` +
    `<title>${escape(art.title)}</title>${stage.definitions}${parts.join('')}${vignette}${grain(width, height)}</svg>`
  )
}
