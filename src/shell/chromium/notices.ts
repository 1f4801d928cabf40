import type { Notifier, Preventable, Unsubscribe } from '../types'

/** Keeps the listeners of typed notices. A listener that throws doesn't keep the notice from the others. */
export class Notices<Table extends { [Name in keyof Table]: unknown[] }> implements Notifier<Table> {
  readonly #listeners: { [Name in keyof Table]?: Set<(...args: Table[Name]) => void> } = {}

  on<Name extends keyof Table>(name: Name, listener: (...args: Table[Name]) => void): Unsubscribe {
    const listeners = (this.#listeners[name] ??= new Set())
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }

  once<Name extends keyof Table>(name: Name, listener: (...args: Table[Name]) => void): Unsubscribe {
    const off = this.on(name, (...args) => {
      off()
      listener(...args)
    })
    return off
  }

  hasListeners(name: keyof Table): boolean {
    return (this.#listeners[name]?.size ?? 0) > 0
  }

  notify<Name extends keyof Table>(name: Name, ...args: Table[Name]): void {
    for (const listener of [...(this.#listeners[name] ?? [])]) {
      try {
        listener(...args)
      } catch (error) {
        // Reaches the process's handler of uncaught exceptions.
        queueMicrotask(() => {
          throw error
        })
      }
    }
  }
}

/** An event for a notice that can be refused, and whether it was. */
export function preventable(): { event: Preventable; isPrevented: () => boolean } {
  let prevented = false
  return { event: { preventDefault: () => void (prevented = true) }, isPrevented: () => prevented }
}
