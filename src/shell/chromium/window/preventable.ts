import type { Preventable } from '../../types'

/** Makes an event that listeners can refuse, and tells whether one has. */
export function preventable(): { event: Preventable; isPrevented: () => boolean } {
  let prevented = false
  return { event: { preventDefault: () => void (prevented = true) }, isPrevented: () => prevented }
}
