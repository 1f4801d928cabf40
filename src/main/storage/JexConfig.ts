import { join } from 'node:path'
import { toConfiguration, type Configuration } from '@/configuration'
import type { Logger } from '@/log'
import { parseJson, readIfThere } from './files'

/**
 * Reads "config.json": the user's own copy in the folder "wnx" of his home when there is one, else the shipped file.
 * The two are never merged. A copy that cannot be used is named in the log and left alone; throws when the shipped
 * file cannot be used either.
 */
export function loadConfig(homeFolder: string, applicationFolder: string, log: Logger): Configuration {
  const own = join(homeFolder, 'wnx', 'config.json')
  try {
    const configuration = read(own, log)
    if (configuration) return configuration
  } catch (error) {
    log.error(`The configuration in ${own} cannot be used, the shipped one is taken:`, error)
  }

  const shipped = join(applicationFolder, 'config.json')
  const configuration = read(shipped, log)
  if (!configuration) throw new Error(`${shipped} is missing`)
  return configuration
}

function read(path: string, log: Logger): Configuration | undefined {
  const text = readIfThere(path)
  if (text === undefined) return undefined
  const { configuration, faults } = toConfiguration(parseJson(text))
  for (const fault of faults) log.warn(`${path}: ${fault}`)
  return configuration
}
