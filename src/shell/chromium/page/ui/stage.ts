import type { SystemKind } from '@/shell/types'
import type { Keyboard } from './Keyboard'

/** What all of the shell's parts in a page share. */
export interface Stage {
  system: SystemKind
  /** Closed: the page's styles and scripts don't reach into it. */
  root: ShadowRoot
  keyboard: Keyboard
  /** The root is in the document, and parts can open. */
  ready: Promise<void>
  /** Aborts when the shell's parts are removed from the page. */
  ended: AbortSignal
}
