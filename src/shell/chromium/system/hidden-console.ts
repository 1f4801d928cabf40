import type { SystemKind } from '../../types'

/** Stands before the command of Node.js, which on Windows opens a black window when nothing else has a console for it. */
export function hiddenConsole(system: SystemKind, environment: NodeJS.ProcessEnv): string[] {
  return system === 'win32' ? [`${environment['SystemRoot']}\\System32\\conhost.exe`, '--headless'] : []
}
