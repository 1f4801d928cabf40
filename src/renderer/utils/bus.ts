import { Emitter } from '@/emitter'
import type { MessagesOnBus } from '@/ipcevents'

declare const carried: unique symbol

/** The name of an event, with the values that it carries. */
export type EventName<Values extends unknown[] = []> = string & { readonly [carried]: Values }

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

/** Connects the window's services, store listeners and screens. Handlers run before `$emit` returns. */
export class Bus {
  private readonly events = new Emitter<Record<string, unknown[]>>()

  $emit<Name extends BusName>(name: Name, ...values: BusValues<Name>): void {
    this.events.emit(name, ...values)
  }

  $on<Name extends BusName>(name: Name, handler: BusHandler<Name>): void {
    this.events.on(name, handler as AnyHandler)
  }

  $off<Name extends BusName>(name: Name, handler: BusHandler<Name>): void {
    this.events.off(name, handler as AnyHandler)
  }
}

export const bus = new Bus()
