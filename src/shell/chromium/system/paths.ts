import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { PathName, SystemKind } from '../../types'

/** The user's folders. The home folder decides all of them, so that another `HOME` is another user. */
export function standardPaths(
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
  name: string,
  app: string,
): Record<PathName, string> {
  const home = environment[system === 'win32' ? 'USERPROFILE' : 'HOME'] || homedir()
  const appData = {
    darwin: join(home, 'Library', 'Application Support'),
    win32: environment['APPDATA'] || join(home, 'AppData', 'Roaming'),
    linux: join(home, '.config'),
  }[system]
  const videos = {
    darwin: join(home, 'Movies'),
    win32: join(home, 'Videos'),
    linux: videosOfDesktop(home) ?? join(home, 'Videos'),
  }[system]
  return { home, appData, userData: join(appData, name), videos, app }
}

/** Linux desktops name the folder in the user's language, and write it down. */
function videosOfDesktop(home: string): string | undefined {
  try {
    const text = readFileSync(join(home, '.config', 'user-dirs.dirs'), 'utf8')
    const path = /^\s*XDG_VIDEOS_DIR="(.+)"\s*$/m.exec(text)?.[1]?.replace(/\\(.)/g, '$1')
    const whole = path?.replace(/^\$HOME(?=\/|$)/, home)
    // A folder that was deleted is written down as the home folder itself.
    return whole?.startsWith('/') && join(whole, '/') !== join(home, '/') ? whole : undefined
  } catch {
    return undefined
  }
}
