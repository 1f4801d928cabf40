import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test as anywhere } from 'vitest'

/** Puts a shell script in the place of one of the system's programs, and gives its path. */
export function standIn(folder: string, name: string, script: string): string {
  const path = join(folder, name)
  writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  return path
}

/** For tests with such scripts, which Windows does not run. */
export const test = anywhere.skipIf(process.platform === 'win32')
