import { mkdirSync, readFileSync, renameSync } from 'node:fs'
import { dirname } from 'node:path'
import writeFileAtomic from 'write-file-atomic'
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

/** Replaces a file whole or not at all. */
export function writeWhole(path: string, text: string): void {
  mkdirSync(dirname(path), { recursive: true })
  writeFileAtomic.sync(path, text)
}

/** Keeps a damaged file under a name of its own, so that its successor destroys nothing. */
export function setAside(path: string, log: Logger): void {
  const kept = `${path}.damaged-${Date.now()}`
  try {
    renameSync(path, kept)
    log.warn(`The damaged file ${path} is kept as ${kept}`)
  } catch (error) {
    log.error(`The damaged file ${path} could not be set aside:`, error)
  }
}
