/**
 * The operator that the configuration expects on this machine: its port, to which most of the addresses lead, and the
 * scheme of the application's links. Nothing when all addresses lie elsewhere.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const shipped = fileURLToPath(new URL('../config/config.json', import.meta.url))

export function localOperator(home) {
  // The application, too, takes the shipped configuration where the user's own copy cannot be used.
  const config = usable(join(home, 'wnx/config.json')) ?? usable(shipped)
  const counts = {}
  for (const [, port] of JSON.stringify(config ?? {}).matchAll(/"https:\/\/localhost:(\d+)/g))
    counts[port] = (counts[port] ?? 0) + 1
  // Some addresses can have moved to a service of their own.
  const [port] = Object.keys(counts).sort((a, b) => counts[b] - counts[a])
  return port && { port, scheme: config.APP.SCHEME }
}

function usable(path) {
  try {
    const config = JSON.parse(readFileSync(path, 'utf8'))
    return config?.APP?.APPID && config.APP.SCHEME ? config : undefined
  } catch {
    return undefined
  }
}
