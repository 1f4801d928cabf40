/** Where the configuration expects the operator's services: the port on this machine, or nothing when elsewhere. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const shipped = fileURLToPath(new URL('../config/config.json', import.meta.url))

export function operatorPort(home) {
  // The application, too, takes the shipped configuration where the user's own copy cannot be used.
  const { QUORIX } = usable(join(home, 'wnx/config.json')) ?? usable(shipped) ?? {}
  if (!URL.canParse(QUORIX?.URL)) return undefined
  const { hostname, port } = new URL(QUORIX.URL)
  return hostname === 'localhost' ? port : undefined
}

function usable(path) {
  try {
    const config = JSON.parse(readFileSync(path, 'utf8'))
    return config?.APP?.APPID && config.APP.SCHEME ? config : undefined
  } catch {
    return undefined
  }
}
