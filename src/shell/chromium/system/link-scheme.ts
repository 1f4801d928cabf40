/** Makes this application the one that opens links of a scheme. */
import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { replaceFile } from '@/replace-file'
import type { SystemKind } from '../../types'

const run = promisify(execFile)

export interface Applicant {
  system: SystemKind
  name: string
  environment: NodeJS.ProcessEnv
  home: string
  /** The path of its picture. */
  icon: string
}

/** False when the system has no such registration, or refuses it. */
export async function registerLinkScheme(scheme: string, applicant: Applicant): Promise<boolean> {
  if (!/^[a-z][a-z0-9+.-]*$/i.test(scheme)) return false
  try {
    if (applicant.system === 'linux') return await registerOnLinux(scheme, applicant)
    if (applicant.system === 'win32') return await registerOnWindows(scheme)
    // macOS reads the schemes from the application's bundle.
    return false
  } catch {
    return false
  }
}

async function registerOnLinux(
  scheme: string,
  { name, environment, home, icon }: Applicant,
): Promise<boolean> {
  const folder = join(home, '.local', 'share', 'applications')
  const file = `${name.toLowerCase().replace(/[^a-z0-9]+/g, '-')}-links.desktop`
  const browser = environment['CIRAVEL_BROWSER']
  const start = [
    ...(browser ? ['env', `CIRAVEL_BROWSER=${browser}`] : []),
    process.execPath,
    ...process.execArgv,
    process.argv[1] ?? '',
  ]
  replaceFile(
    join(folder, file),
    [
      '[Desktop Entry]',
      'Type=Application',
      `Name=${name}`,
      `Icon=${icon}`,
      `StartupWMClass=${name}`,
      `Exec=${start.map(quoteForDesktop).join(' ')} %u`,
      'NoDisplay=true',
      `MimeType=x-scheme-handler/${scheme};`,
      '',
    ].join('\n'),
  )
  await run('xdg-mime', ['default', file, `x-scheme-handler/${scheme}`], {
    env: environment,
    timeout: 10_000,
  })
  return true
}

/** Quotes only what needs it: `xdg-open` takes quotes literally on desktops that it does not know. */
function quoteForDesktop(part: string): string {
  const text = part.replaceAll('%', '%%')
  if (/^[\w@%+=:,./-]+$/.test(text)) return text
  return `"${text.replace(/(["`$\\])/g, '\\$1').replaceAll('\\', '\\\\')}"`
}

async function registerOnWindows(scheme: string): Promise<boolean> {
  const key = `HKCU\\Software\\Classes\\${scheme}`
  // A link can close the quotes around it: nothing behind the "--" is taken for a switch.
  const command = [process.execPath, process.argv[1] ?? '', '--', '%1'].map((part) => `"${part}"`).join(' ')
  const add = (path: string, ...value: string[]) =>
    run('reg', ['add', path, ...value, '/f'], { timeout: 10_000 })
  await add(key, '/ve', '/d', `URL:${scheme}`)
  await add(key, '/v', 'URL Protocol', '/d', '')
  await add(`${key}\\shell\\open\\command`, '/ve', '/d', command)
  return true
}
