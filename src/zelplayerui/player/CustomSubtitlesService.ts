/*
 * Changes the subtitle style that `PlayerStore` holds and emits the whole resulting style on the
 * bus after each change. The setters for single parts go through `change`, which updates the store
 * before it announces, so listeners receive the new style.
 */
import type { Emitter } from '@/emitter'
import { ErrorType, FORBIDDEN_COLOR_COUPLE } from '../enumerations'
import { type BusTable, ZelPlayerUiEvents } from '../events'
import type { SubtitleStyle } from '../types'
import type { PlayerStore } from './PlayerStore'

/** The user's own style for subtitles. Every change is announced. */
export class CustomSubtitlesService {
  constructor(
    private readonly playerStore: PlayerStore,
    private readonly bus: Emitter<BusTable>,
  ) {}

  getSubtitleStyle(): SubtitleStyle {
    return this.playerStore.style
  }

  /** Throws when the text could not be read on its background. What the style lacks becomes the stream's own. */
  setSubtitleStyle({ font, fontSize, fontColor, backgroundColor }: SubtitleStyle): void {
    // Empty strings count as missing too, so four empty parts reset the style with one event
    // instead of four.
    if (!font && !fontSize && !fontColor && !backgroundColor) return this.resetStyle()
    // Checked before the first setter runs, so a refused pair leaves the stored style untouched
    // and emits nothing.
    if (isForbidden(fontColor, backgroundColor)) throw ErrorType.NOT_ALLOWED_STYLE_COLOR_COUPLE
    // Each of these four calls stores and announces separately, so listeners also get three
    // intermediate styles before the final one.
    this.setFont(font)
    this.setFontSize(fontSize)
    this.setFontColor(fontColor)
    this.setBackgroundColor(backgroundColor)
  }

  setFont(font: string | undefined): void {
    this.change({ font })
  }

  setFontSize(fontSize: string | undefined): void {
    this.change({ fontSize })
  }

  setFontColor(fontColor: string | undefined): void {
    this.change({ fontColor })
  }

  setBackgroundColor(backgroundColor: string | undefined): void {
    this.change({ backgroundColor })
  }

  resetStyle(): void {
    this.playerStore.resetStyle()
    this.announce()
  }

  private change(changes: SubtitleStyle): void {
    this.playerStore.changeStyle(changes)
    this.announce()
  }

  private announce(): void {
    this.bus.emit(ZelPlayerUiEvents.SUBTITLES_CUSTOMIZE, this.playerStore.style)
  }
}

function isForbidden(text: string | undefined, background: string | undefined): boolean {
  // Looks the pair up in both directions: a row with colour A and B in its array forbids A on B as
  // well as B on A.
  const excludes = (one?: string, other?: string) =>
    FORBIDDEN_COLOR_COUPLE.some(({ color, array }) => color === one && array.some((each) => each === other))
  return excludes(text, background) || excludes(background, text)
}
