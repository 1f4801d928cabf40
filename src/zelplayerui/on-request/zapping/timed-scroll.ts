import type EmblaCarousel from 'embla-carousel'

export type Engine = ReturnType<ReturnType<typeof EmblaCarousel>['internalEngine']>

/** Milliseconds from one call of `seek` to the next, whatever the screen's frame rate. */
const STEP = 1000 / 60

/**
 * Takes a carousel to its target in a given time, at constant speed or slowing down, which its own `scrollBody` cannot.
 * Each step is a part of the way that is left, because the carousel shifts `location` and `target` when it loops.
 */
export function timedScroll(
  { scrollBody, location, previousLocation, offsetLocation, target }: Engine,
  duration: number,
  isSteady: boolean,
): Engine['scrollBody'] {
  let steps = Math.max(1, Math.round(duration / STEP))
  let direction = 0
  const body: Engine['scrollBody'] = {
    ...scrollBody,
    direction: () => direction,
    seek() {
      previousLocation.set(location)
      const left = target.get() - location.get()
      direction = Math.sign(left) || direction
      const part = isSteady ? 1 / steps : 1 - ((steps - 1) / steps) ** 2
      if (steps > 1) location.add(left * part)
      else location.set(target)
      steps = Math.max(1, steps - 1)
      return body
    },
    settled: () => Math.abs(target.get() - offsetLocation.get()) < 0.001,
  }
  return body
}
