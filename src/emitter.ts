type Listener = (...values: never[]) => unknown

/** Gives the subscription back. */
export type Unsubscribe = () => void

/**
 * Tells listeners of what happens; `Table` gives the values that each name carries. They are called in the order of
 * their subscription before `emit` returns, and a change of the subscriptions meanwhile holds from the next time on.
 *
 * A listener that fails, at once or by its promise, stops nobody: its error reaches the handler of uncaught errors,
 * which each process and page writes to the log.
 */
export class Emitter<Table extends { [Name in keyof Table]: unknown[] }> {
  private readonly listeners = new Map<keyof Table, readonly Listener[]>()

  /** A listener that is subscribed twice is called twice. */
  on<Name extends keyof Table>(name: Name, listener: (...values: Table[Name]) => unknown): Unsubscribe {
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener])
    return () => this.off(name, listener)
  }

  once<Name extends keyof Table>(name: Name, listener: (...values: Table[Name]) => unknown): Unsubscribe {
    const off = this.on(name, (...values) => {
      off()
      return listener(...values)
    })
    return off
  }

  /** Takes one subscription back; it needs the very listener that was subscribed. */
  off<Name extends keyof Table>(name: Name, listener: (...values: Table[Name]) => unknown): void {
    const subscribed = this.listeners.get(name) ?? []
    const place = subscribed.indexOf(listener)
    if (place >= 0) this.listeners.set(name, subscribed.toSpliced(place, 1))
  }

  /** Of one name, or of all. */
  removeAllListeners(name?: keyof Table): void {
    if (name === undefined) this.listeners.clear()
    else this.listeners.delete(name)
  }

  hasListeners(name: keyof Table): boolean {
    return (this.listeners.get(name)?.length ?? 0) > 0
  }

  emit<Name extends keyof Table>(name: Name, ...values: Table[Name]): void {
    for (const listener of this.listeners.get(name) ?? []) {
      try {
        // Nobody waits for a promise: it reports its own failure.
        void (listener as (...values: Table[Name]) => unknown)(...values)
      } catch (error) {
        queueMicrotask(() => {
          throw error
        })
      }
    }
  }
}
