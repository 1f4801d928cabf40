import type { Emitter } from '@/emitter'
import { letterOf } from '@/letter-of'
import { BusEvents, type BusTable } from '../events'
import { log } from '../log'

const down = {
  ArrowLeft: BusEvents.LEFT_ARROW_DOWN,
  ArrowUp: BusEvents.UP_ARROW_DOWN,
  ArrowRight: BusEvents.RIGHT_ARROW_DOWN,
  ArrowDown: BusEvents.DOWN_ARROW_DOWN,
}
const up = {
  ArrowLeft: BusEvents.LEFT_ARROW_UP,
  ArrowUp: BusEvents.UP_ARROW_UP,
  ArrowRight: BusEvents.RIGHT_ARROW_UP,
  ArrowDown: BusEvents.DOWN_ARROW_UP,
  Backspace: BusEvents.BACK_UP,
  Enter: BusEvents.ENTER_UP,
  ' ': BusEvents.SPACE_BAR_UP,
  f: BusEvents.F_KEY_UP,
  m: BusEvents.M_KEY_UP,
  r: BusEvents.R_KEY_UP,
}

const isOneOf = <Keys extends object>(key: PropertyKey, keys: Keys): key is keyof Keys =>
  Object.hasOwn(keys, key)

/**
 * A held Enter presses a button once. The browser would press it again and again, and then whatever gets the focus next,
 * such as the answer to another question.
 */
export function pressOnce(event: KeyboardEvent): void {
  if (event.repeat && event.key === 'Enter') event.preventDefault()
}

/** Turns the keys pressed in the player into events of the bus, whose listeners decide what the keys do. */
export class KeyboardService {
  /** The last press of an arrow that is still down. */
  private held: KeyboardEvent | undefined
  /** The key of a menu command such as Ctrl+R. Its `keyup` is ignored, even if Ctrl was let go first. */
  private command: string | undefined

  constructor(private readonly bus: Emitter<BusTable>) {}

  /** Listens until `signal` aborts. */
  listen(element: HTMLElement, signal: AbortSignal): void {
    element.addEventListener('keydown', (event) => this.onDown(event), { signal })
    element.addEventListener('keyup', (event) => this.onUp(event), { signal })
    element.addEventListener('focusout', () => this.letGo(), { signal })
  }

  private onDown(event: KeyboardEvent): void {
    const key = letterOf(event)
    this.command = event.metaKey || event.ctrlKey ? key : undefined
    const target = event.target as HTMLElement
    // These elements use the arrow keys themselves.
    if (this.command || target.isContentEditable || target.matches('input, [role="radio"]')) return
    if (!isOneOf(key, down)) return
    event.preventDefault()
    this.held = event
    log.debug('KeyboardService - ', down[key])
    this.bus.emit(down[key], event)
  }

  /** Ends a held arrow when the focus goes, perhaps to another window: the player would get no `keyup`. */
  private letGo(): void {
    const { held } = this
    this.held = undefined
    if (held) this.bus.emit(up[held.key as keyof typeof down], held)
  }

  private onUp(event: KeyboardEvent): void {
    const key = letterOf(event)
    const isHeld = key === this.held?.key
    if ((key === this.command && !isHeld) || (event.target as HTMLElement).isContentEditable) return
    if (isHeld) this.held = undefined
    if (isOneOf(key, up)) {
      if (key.startsWith('Arrow')) event.preventDefault()
      log.debug('KeyboardService - ', up[key])
      this.bus.emit(up[key], event)
    }
    if (/^\d$/.test(event.key)) this.bus.emit(BusEvents.NUMERIC_KEY_UP, { event, digit: Number(event.key) })
  }
}
