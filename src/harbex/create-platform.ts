import { fork } from 'node:child_process'
import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { Worker } from 'node:worker_threads'
import type { Platform } from './platform'
import { createHttpClient } from './transfer/http-client'

type NodeParts = Pick<Platform, 'http' | 'startServer' | 'startReader' | 'startWriter'>

/** Adds the network, processes and threads of Node.js to what the application gives. */
export function createPlatform(given: Omit<Platform, keyof NodeParts> & Partial<NodeParts>): Platform {
  return {
    http: createHttpClient(given.resolveProxy),
    startServer() {
      const script = findScript('startServer.js')
      console.log('Server Path:', dirname(script))
      console.log('Script for server:', script)
      return fork(script, [], { execArgv: [] })
    },
    startReader: () =>
      new Worker(findScript('startReader.js'), {
        execArgv: [],
        resourceLimits: { maxOldGenerationSizeMb: 1000 },
      }),
    startWriter: () => new Worker(findScript('startWriter.js'), { execArgv: [] }),
    ...given,
  }
}

/** The built scripts lie beside this module, or a folder above it when the build has put it into a chunk. */
function findScript(name: string): string {
  const places = [import.meta.dirname, join(import.meta.dirname, '..')].map((folder) => join(folder, name))
  return places.find((place) => existsSync(place)) ?? places[0] ?? ''
}
