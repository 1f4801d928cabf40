import type { SystemKind } from '../../types'

/** What to put before a Node.js command on Windows, so that it opens no black console window. */
export function hiddenConsole(system: SystemKind, environment: NodeJS.ProcessEnv): string[] {
  return system === 'win32' ? [`${environment['SystemRoot']}\\System32\\conhost.exe`, '--headless'] : []
}
