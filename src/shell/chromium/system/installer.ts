/** Hands an installation file to the system, which runs it. The caller must have checked the file. */
import { execFile, spawn } from 'node:child_process'
import { once } from 'node:events'
import { promisify } from 'node:util'
import type { Installer, ShellApp, SystemKind } from '../../types'

const run = promisify(execFile)

export function createInstaller(
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
  app: Pick<ShellApp, 'quit' | 'relaunch'>,
): Installer | undefined {
  switch (system) {
    case 'darwin':
      return {
        /** A package for the user's own folder asks for no password, and can replace what is running. */
        async install(path) {
          await run('installer', ['-pkg', path, '-target', 'CurrentUserHomeDirectory'], { env: environment })
          app.relaunch()
        },
      }
    case 'win32':
      return {
        /** Windows locks running files: the installer waits for the application's end, then starts the new version. */
        async install(path) {
          const program = spawn(path, ['/S'], { detached: true, stdio: 'ignore', env: environment })
          await once(program, 'spawn')
          program.unref()
          app.quit()
        },
      }
    case 'linux':
      return undefined
  }
}
