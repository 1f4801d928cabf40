import type { Preventable } from '../../types'

/** An event for a notice that can be refused, and whether it was. */
export function preventable(): { event: Preventable; isPrevented: () => boolean } {
  let prevented = false
  return { event: { preventDefault: () => void (prevented = true) }, isPrevented: () => prevented }
}
