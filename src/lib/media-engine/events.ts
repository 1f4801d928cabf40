/*
 * Hands the engine's events to their listeners through one `Emitter`, whose table gives each name
 * a single argument: the object that `emit` builds from the fields and the name.
 */
import { Emitter, type Unsubscribe } from '@/emitter'
import type { EngineEvent, EngineEvents, EngineListener } from './types'

type Table = { [Name in keyof EngineEvents]: [EngineEvent<Name>] }

/** The engine's events, each as one object that also names its type. */
export class EngineNotifier {
  private readonly events = new Emitter<Table>()

  on<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): Unsubscribe {
    return this.events.on(name, listener)
  }

  off<Name extends keyof EngineEvents>(name: Name, listener: EngineListener<Name>): void {
    this.events.off(name, listener)
  }

  emit<Name extends keyof EngineEvents>(name: Name, fields: EngineEvents[Name]): void {
    // `type` follows the spread, so no field of that name can replace it.
    const event = { ...fields, type: name } as EngineEvent<Name>
    this.events.emit(name, ...([event] as Table[Name]))
  }
}
