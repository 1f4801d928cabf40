/** Makes this application the one that opens links of a scheme. */
import { execFile } from 'node:child_process'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { replaceFile } from '@/replace-file'
import type { SystemKind } from '../../types'
import type { Applicant } from './applicant'
import { hiddenConsole } from './hidden-console'
import { makeLinkReceiver } from './mac-link-receiver'

const run = promisify(execFile)

/** False when the system refuses. */
export async function registerLinkScheme(scheme: string, applicant: Applicant): Promise<boolean> {
  // The scheme becomes part of a registry key and of a line in a desktop file. This pattern admits
  // no backslash, semicolon, space or line break, which could change the meaning of either.
  if (!/^[a-z][a-z0-9+.-]*$/i.test(scheme)) return false
  try {
    // A tool that is missing, fails or exceeds its time limit rejects here, and so does an error
    // while writing files; the caller learns only `false`.
    await registrations[applicant.system](scheme, applicant)
    return true
  } catch {
    return false
  }
}

const registrations: Record<SystemKind, (scheme: string, applicant: Applicant) => Promise<void>> = {
  darwin: makeLinkReceiver,

  async linux(scheme, { name, environment, home, icon, command }) {
    const folder = join(home, '.local', 'share', 'applications')
    const file = `${name.toLowerCase().replace(/[^a-z0-9]+/g, '-')}-links.desktop`
    replaceFile(
      join(folder, file),
      [
        '[Desktop Entry]',
        'Type=Application',
        `Name=${name}`,
        `Icon=${icon}`,
        `StartupWMClass=${name}`,
        `Exec=${command.map(quoteForDesktop).join(' ')} %u`,
        'NoDisplay=true',
        `MimeType=x-scheme-handler/${scheme};`,
        '',
      ].join('\n'),
    )
    // `xdg-mime` gets the bare file name, not its path, so the file must already lie in the
    // applications folder.
    await run('xdg-mime', ['default', file, `x-scheme-handler/${scheme}`], {
      env: environment,
      timeout: 10_000,
    })
  },

  async win32(scheme, { environment, command }) {
    const key = `HKCU\\Software\\Classes\\${scheme}`
    // Windows puts the link in the place of `%1`. Every part is quoted, so that paths with spaces
    // stay single arguments.
    const open = [...hiddenConsole('win32', environment), ...command, '%1']
      .map((part) => `"${part}"`)
      .join(' ')
    const add = (path: string, ...value: string[]) =>
      run('reg', ['add', path, ...value, '/f'], { timeout: 10_000, windowsHide: true })
    await add(key, '/ve', '/d', `URL:${scheme}`)
    await add(key, '/v', 'URL Protocol', '/d', '')
    await add(`${key}\\shell\\open\\command`, '/ve', '/d', open)
  },
}

/** Quotes only what needs it: `xdg-open` takes quotes literally on desktops that it does not know. */
function quoteForDesktop(part: string): string {
  // In an `Exec` line `%` begins a field code such as `%u`, so a literal one is doubled. The
  // caller adds the real `%u` after this step.
  const text = part.replaceAll('%', '%%')
  if (/^[\w@%+=:,./-]+$/.test(text)) return text
  // Two layers of escaping, in this order: first for the quoted argument, then for the desktop
  // file's own strings, which read `\\` as one backslash. So `a$b` becomes `a\$b`, and then
  // `"a\\$b"`.
  return `"${text.replace(/(["`$\\])/g, '\\$1').replaceAll('\\', '\\\\')}"`
}
