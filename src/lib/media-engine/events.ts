import type { EngineEvent, EngineEvents, EngineListener } from './types'

/** Listeners by event, called in the order in which they came. */
export class EngineNotifier {
  private readonly listeners = new Map<string, ((event: never) => void)[]>()

  on<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void {
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener])
  }

  off<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void {
    const listeners = this.listeners.get(name) ?? []
    this.listeners.set(
      name,
      listeners.filter((known) => known !== listener),
    )
  }

  emit<Name extends keyof EngineEvents>(name: Name, fields: EngineEvents[Name]): void {
    const event = { ...fields, type: name } as EngineEvent<Name>
    for (const listener of this.listeners.get(name) ?? []) {
      try {
        ;(listener as EngineListener<Name>)(event)
      } catch (error) {
        // The others still get it, and the engine goes on.
        reportError(error)
      }
    }
  }
}
