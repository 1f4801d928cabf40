import type { SystemKind } from '@/shell/types'
import type { Keyboard } from './Keyboard'

/** What every part of the shell in the page stands on. */
export interface Stage {
  system: SystemKind
  /** Closed: the page's styles and scripts don't reach into it. */
  root: ShadowRoot
  keyboard: Keyboard
  /** The root is in the document, and parts can open. */
  ready: Promise<void>
  /** The shell's parts are taken away. */
  ended: AbortSignal
}
