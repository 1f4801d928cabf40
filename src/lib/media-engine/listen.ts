/*
 * Binds a set of handlers to an engine and hands back one function that removes them.
 */
import type { EngineEvents, EngineListener, MediaEngine } from './types'

export type EngineHandlers = { [Name in keyof EngineEvents]?: EngineListener<Name> }

/** Calls the handlers until the returned function is called. */
export function listenToEngine(engine: MediaEngine, handlers: EngineHandlers): () => void {
  // Listed once, so that `off` gets the very functions that `on` got.
  const each = Object.entries(handlers) as [keyof EngineEvents, EngineListener<keyof EngineEvents>][]
  for (const [name, handler] of each) engine.on(name, handler)
  return () => {
    for (const [name, handler] of each) engine.off(name, handler)
  }
}
