/*
 * Turns the observed width of an element into a named breakpoint and tests rules against it. A
 * `ResizeObserver` updates `currentBreakpoint`, which `matches` looks up in the breakpoints that a
 * rule expands to.
 */
import { type Breakpoint, Breakpoints } from '../enumerations'
import { log } from '../log'
import type { BreakpointRule } from '../types'
import { Observable } from './Observable'

/**
 * Must run from narrowest to widest: `findLast` and the slices below depend on that order.
 */
const names = Object.keys(Breakpoints) as Breakpoint[]

/** Lays the player out by its own width, not by that of the window. */
export class LayoutService extends Observable {
  currentBreakpoint: Breakpoint = 'lg'

  get isSmall(): boolean {
    return this.currentBreakpoint === 'sm'
  }

  matches(rule: BreakpointRule): boolean {
    return breakpointsOf(rule).includes(this.currentBreakpoint)
  }

  /** Follows the element's width until `signal` aborts. */
  follow(element: HTMLElement, signal: AbortSignal): void {
    const observer = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect
      log.debug(`Root Element : ${width}x${height}`)
      this.currentBreakpoint = breakpointAt(width)
      log.debug(`LayoutService - Current breakpoint is ${this.currentBreakpoint}`)
    })
    observer.observe(element)
    signal.addEventListener('abort', () => observer.disconnect())
  }
}

/**
 * Takes the last breakpoint whose minimum the width reaches; a width below all of them gives 'sm'.
 */
export const breakpointAt = (width: number): Breakpoint =>
  names.findLast((name) => Breakpoints[name] <= width) ?? 'sm'

export function breakpointsOf(rule: BreakpointRule): readonly Breakpoint[] {
  if (typeof rule !== 'string') return rule
  // Without its sign the rule is a plain name: 'lg+' means lg and all wider, 'lg-' means lg and
  // all narrower.
  const place = names.indexOf(rule.replace(/[+-]$/, '') as Breakpoint)
  if (rule.endsWith('+')) return names.slice(place)
  if (rule.endsWith('-')) return names.slice(0, place + 1)
  return [names[place]!]
}
