import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { homedir, tmpdir, userInfo } from 'node:os'
import { join, relative } from 'node:path'
import { removeFileSync } from '@/remove-dir'
import type { PathName, SystemKind } from '../../types'

/** The user's folders. The home folder decides all of them, so that another `HOME` is another user. */
export function standardPaths(
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
  name: string,
  app: string,
): Record<Exclude<PathName, 'videos'>, string> {
  const home = environment[system === 'win32' ? 'USERPROFILE' : 'HOME'] || homedir()
  const appData = {
    darwin: join(home, 'Library', 'Application Support'),
    win32: environment['APPDATA'] || join(home, 'AppData', 'Roaming'),
    linux: join(home, '.config'),
  }[system]
  return { home, appData, userData: join(appData, name), app }
}

/** The system's folder for videos, wherever the user has it. `account` tells who runs this, whatever `home` is. */
export function videosFolder(
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
  home: string,
  account: () => { homedir: string } = userInfo,
): string {
  switch (system) {
    case 'darwin':
      return join(home, 'Movies')
    case 'win32': {
      // The registry knows nothing of another home folder.
      const isOwn = relative(home, account().homedir) === ''
      return (isOwn && videosOfWindows(environment)) || join(home, 'Videos')
    }
    case 'linux':
      return videosOfDesktop(home) ?? join(home, 'Videos')
  }
}

const SHELL_FOLDERS = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Explorer\User Shell Folders`

/** Read from an export of the registry: what `reg` prints has lost the accents. */
function videosOfWindows(environment: NodeJS.ProcessEnv): string | undefined {
  const file = join(tmpdir(), `folders-${crypto.randomUUID()}.reg`)
  try {
    const args = ['export', SHELL_FOLDERS, file, '/y']
    execFileSync('reg', args, { env: environment, stdio: 'ignore', timeout: 10_000, windowsHide: true })
    const [, bytes = ''] = /^"My Video"=hex\(2\):([^"[]+)/m.exec(readFileSync(file, 'utf16le')) ?? []
    const path = Buffer.from(bytes.replace(/[^\da-f]/g, ''), 'hex').toString('utf16le')
    const whole = path.replace('\0', '').replace(/%(\w+)%/g, (_, name: string) => environment[name] ?? '')
    return whole || undefined
  } catch {
    return undefined
  } finally {
    removeFileSync(file)
  }
}

/** Linux desktops name the folder in the user's language, and keep its path in "user-dirs.dirs". */
function videosOfDesktop(home: string): string | undefined {
  try {
    const text = readFileSync(join(home, '.config', 'user-dirs.dirs'), 'utf8')
    const path = /^\s*XDG_VIDEOS_DIR="(.+)"\s*$/m.exec(text)?.[1]?.replace(/\\(.)/g, '$1')
    const whole = path?.replace(/^\$HOME(?=\/|$)/, home)
    // When the folder was deleted, the desktop writes the home folder in its place.
    return whole?.startsWith('/') && join(whole, '/') !== join(home, '/') ? whole : undefined
  } catch {
    return undefined
  }
}
