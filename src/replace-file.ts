import { closeSync, fsyncSync, mkdirSync, openSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { patientlySync } from './patiently'
import { removeFileSync } from './remove-dir'

/**
 * Replaces a small file in one step: killed, out of space or out of power, it holds the old content or the new one,
 * whole. Missing folders are made.
 */
export function replaceFile(path: string, content: string): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  const temporary = `${path}.tmp`
  try {
    const file = openSync(temporary, 'w', 0o600)
    try {
      // As bytes: then it goes on after a short write, which is how a disk that has just run full answers first.
      writeFileSync(file, Buffer.from(content))
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    patientlySync(() => renameSync(temporary, path))
  } catch (error) {
    removeFileSync(temporary)
    throw error
  }
}
