import { bus, type BusHandler, type BusName } from './bus'

type Unsubscribe = () => void

/** Subscribes to an event; the function that it gives takes exactly this subscription back. */
export function subscribe<Name extends BusName>(name: Name, handler: BusHandler<Name>): Unsubscribe {
  bus.$on(name, handler)
  return () => bus.$off(name, handler)
}
