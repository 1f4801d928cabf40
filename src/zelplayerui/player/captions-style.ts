import { SubtitleFonts } from '../enumerations'
import type { PlayerStore } from './PlayerStore'

const serifs: readonly string[] = [SubtitleFonts.GEORGIA, SubtitleFonts.TIMES_NEW_ROMAN]

/** Adds a similar font for machines that lack the chosen one. */
export const fontFamily = (font: string) =>
  `${font}, ${serifs.includes(font) ? 'serif' : 'var(--zelplayer-font)'}`

/** Puts the user's style on the layer in which the engine draws subtitles; `styles/captions.css` applies it. */
export function captionsStyle({ style, isHohSubtitle }: Pick<PlayerStore, 'style' | 'isHohSubtitle'>) {
  const { font, fontSize, fontColor, backgroundColor } = style
  const values = {
    font: font && fontFamily(font),
    size: fontSize,
    color: isHohSubtitle ? undefined : fontColor,
    background: isHohSubtitle ? undefined : backgroundColor,
  }
  const set = Object.entries(values).filter(([, value]) => value)
  return {
    classes: set.map(([name]) => `has-${name}`),
    variables: Object.fromEntries(set.map(([name, value]) => [`--subtitle-${name}`, value])),
  }
}
