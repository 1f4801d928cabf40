import { bus, type BusHandler, type BusName } from './bus'

export type Unsubscribe = () => void
/** Begins to follow something. */
export type Subscription = () => Unsubscribe

/** Subscribes to an event; the function that it gives takes exactly this subscription back. */
export function subscribe<Name extends BusName>(name: Name, handler: BusHandler<Name>): Unsubscribe {
  bus.$on(name, handler)
  return () => bus.$off(name, handler)
}

/** A row of a table of subscriptions: the event, and what it brings about. */
export function on<Name extends BusName>(name: Name, handler: BusHandler<Name>): Subscription {
  return () => subscribe(name, handler)
}

/** Begins all that a table holds, in its order; the function that it gives ends all of it. */
export function subscribeAll(table: readonly Subscription[]): Unsubscribe {
  const begun = table.map((begin) => begin())
  return () => {
    for (const end of begun.splice(0)) end()
  }
}
