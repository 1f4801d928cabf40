import { readFileSync, renameSync } from 'node:fs'
import type { Logger } from '@/log'

/** The whole text of a file; nothing when there is no such file. Any other failure is thrown. */
export function readIfThere(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw error
  }
}

/** Some editors put a byte order mark in front. */
export function parseJson(text: string): unknown {
  return JSON.parse(text.replace(/^\uFEFF/, ''))
}

/** Renames a damaged file, so that its successor does not overwrite it. */
export function setAside(path: string, log: Logger): void {
  const kept = `${path}.damaged-${Date.now()}`
  try {
    renameSync(path, kept)
    log.warn(`The damaged file ${path} is kept as ${kept}`)
  } catch (error) {
    log.error(`The damaged file ${path} could not be set aside:`, error)
  }
}
