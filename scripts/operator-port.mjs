/**
 * Where the configuration expects the operator's services: the port on this machine to which most of its addresses
 * lead, or nothing when all lie elsewhere. Some can have moved to a service of their own.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const shipped = fileURLToPath(new URL('../config/config.json', import.meta.url))

export function operatorPort(home) {
  // The application, too, takes the shipped configuration where the user's own copy cannot be used.
  const config = usable(join(home, 'wnx/config.json')) ?? usable(shipped)
  const counts = {}
  for (const [, port] of JSON.stringify(config ?? {}).matchAll(/"https:\/\/localhost:(\d+)/g))
    counts[port] = (counts[port] ?? 0) + 1
  return Object.keys(counts).sort((a, b) => counts[b] - counts[a])[0]
}

function usable(path) {
  try {
    const config = JSON.parse(readFileSync(path, 'utf8'))
    return config?.APP?.APPID && config.APP.SCHEME ? config : undefined
  } catch {
    return undefined
  }
}
