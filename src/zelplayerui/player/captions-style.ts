import type { PlayerStore } from './PlayerStore'

/** Puts the user's style on the layer in which the engine draws subtitles; `styles/captions.css` applies it. */
export function captionsStyle({ style, isHohSubtitle }: Pick<PlayerStore, 'style' | 'isHohSubtitle'>) {
  const { font, fontSize, fontColor, backgroundColor } = style
  const values = {
    font,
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
