import type { MessagesOnBus } from '@/ipcevents'
import type { EventName } from '@/renderer/events'

/** A member of `Events`, or a message of the main process that travels under its own name. */
export type BusName = EventName<unknown[]> | keyof MessagesOnBus

/** The values that an event carries, in their order. */
export type BusValues<Name> = Name extends keyof MessagesOnBus
  ? MessagesOnBus[Name]
  : Name extends EventName<infer Values>
    ? Values
    : never

export type BusHandler<Name> = (...values: BusValues<Name>) => unknown

type AnyHandler = (...values: unknown[]) => unknown

/** Joins the window's services, store listeners and screens. */
export class Bus {
  private readonly handlers = new Map<string, readonly AnyHandler[]>()

  /**
   * Calls the handlers one after the other before it returns: emitters read what a handler has written. A handler
   * that fails is reported and stops nobody.
   */
  $emit<Name extends BusName>(name: Name, ...values: BusValues<Name>): void {
    for (const handler of this.handlers.get(name) ?? []) {
      try {
        const result = handler(...values)
        if (result instanceof Promise) result.catch((error: unknown) => report(name, error))
      } catch (error) {
        report(name, error)
      }
    }
  }

  /** A handler that is subscribed twice is called twice. */
  $on<Name extends BusName>(name: Name, handler: BusHandler<Name>): void {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler as AnyHandler])
  }

  /** Takes one subscription back; it needs the very handler that was subscribed. */
  $off<Name extends BusName>(name: Name, handler: BusHandler<Name>): void {
    const subscribed = this.handlers.get(name) ?? []
    const place = subscribed.indexOf(handler as AnyHandler)
    if (place >= 0) this.handlers.set(name, subscribed.toSpliced(place, 1))
  }
}

function report(name: string, error: unknown): void {
  console.error(`A handler of "${name}" failed:`, error)
}

export const bus = new Bus()
