/** A media engine that does what the test says: for what the real one cannot be brought to do. */
import { Emitter } from '@/emitter'
import type { EngineConfiguration, EngineEvents, MediaEngine, MediaEngines } from '@/lib/media-engine'
import { mergeConfiguration } from '@/lib/media-engine/configuration'

/**
 * Stands in for an engine by noting what it is asked and raising what it is told to. Code under
 * test gets it through `engines`; the transport calls only append their names to `done`, so
 * playback state changes when the test sets a field or calls `tell`. Configuration is kept merged,
 * for the test to read back.
 */
export class FakeEngine {
  readonly events = new Emitter<{ [Name in keyof EngineEvents]: [event: EngineEvents[Name]] }>()
  readonly done: string[] = []
  configuration: EngineConfiguration = {}
  currentTime = 0
  duration = 100
  isLive = false
  seekRange = { start: 0, end: 100 }
  audioTracks = []
  textTracks: { name: string; active: boolean; roles: []; accessibility: [] }[] = []
  selectedTextTrack = -1
  debugPanel = { title: 'fake' }

  readonly on = this.events.on.bind(this.events)
  readonly off = this.events.off.bind(this.events)
  addLicenceRequestFilter() {}
  addLicenceResponseFilter() {}
  configure(changes: EngineConfiguration) {
    this.configuration = mergeConfiguration(this.configuration, changes)
  }
  load = async () => void this.done.push('load')
  play = async () => void this.done.push('play')
  pause = () => void this.done.push('pause')
  reset = () => void this.done.push('reset')
  destroy = async () => void this.done.push('destroy')

  /** Raises an event. */
  tell<Name extends keyof EngineEvents>(name: Name, ...[fields = {}]: [Partial<EngineEvents[Name]>?]) {
    // Fields that the caller leaves out are missing from the event, which the `never` cast hides
    // from the compiler.
    this.events.emit(name, ...([{ type: name, ...fields }] as never))
  }

  get engines(): MediaEngines {
    // Hands out this same object on every call, so `done` and the listeners are shared.
    return { version: 'fake', logLevel: 0, create: () => this as unknown as MediaEngine }
  }
}
