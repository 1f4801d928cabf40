/** What the user can choose for his subtitles, in the order in which it is offered. */
import { Colors, FORBIDDEN_COLOR_COUPLE, SubtitleFonts, SubtitleSize } from '../../enumerations'

/** Stands for no colour of the user's own. */
export const NONE = 'none'

const { WHITE, BLACK, BLUE, YELLOW, LIGHT_GREEN, PINK, PURPLE, RED, GREEN, BROWN } = Colors
const textColors = [NONE, WHITE, BLACK, BLUE, YELLOW, LIGHT_GREEN, PINK, PURPLE]
const backgroundColors = [NONE, WHITE, BLACK, BLUE, YELLOW, RED, GREEN, BROWN]

export const fonts: readonly string[] = [
  SubtitleFonts.ARIAL,
  SubtitleFonts.GEORGIA,
  SubtitleFonts.TIMES_NEW_ROMAN,
]
export const sizes: readonly string[] = Object.values(SubtitleSize)

/** Only what can be read together: each choice leaves out some colours of the other. */
export const textColorsOn = (background: string | undefined) => without(textColors, background)
export const backgroundColorsFor = (text: string | undefined) => without(backgroundColors, text)

function without(choices: readonly string[], other: string | undefined): string[] {
  const forbidden = FORBIDDEN_COLOR_COUPLE.find(({ color }) => color === other)?.array ?? []
  return choices.filter((choice) => !forbidden.some((color) => color === choice))
}
