import type { PageShell } from './types'

declare global {
  interface Window {
    /** Absent in pages of other origins and in windows made without `pageShell`. */
    readonly shell?: PageShell
  }
}
