/** The desktop shell in the Chromium-based browser that the machine has. */
import { readFile } from 'node:fs/promises'
import { dirname, join, resolve } from 'node:path'
import type { Shell, SystemKind } from '../types'
import { chosenBrowser } from './browser/switches'
import { ChromiumShell, type ChromiumShellOptions } from './ChromiumShell'

/**
 * Without options the shell of the running application: the main script's folder holds the pages, the package
 * manifest and the script for the pages; `--browser=…` or `CIRAVEL_BROWSER` names the browser's program. A start that
 * only hands a link to the running instance needs no browser.
 */
export async function createShell(given: Partial<ChromiumShellOptions> = {}): Promise<Shell> {
  const environment = given.environment ?? process.env
  const folder = resolve(given.folder ?? dirname(process.argv[1] ?? ''))
  const argv = given.argv ?? process.argv.slice(2)
  const manifest = JSON.parse(await readFile(join(folder, 'package.json'), 'utf8')) as {
    productName: string
    version: string
  }
  return new ChromiumShell({
    system: systemKind(),
    name: manifest.productName,
    version: manifest.version,
    argv,
    browser: chosenBrowser(argv) ?? environment['CIRAVEL_BROWSER'],
    script: await readFile(join(folder, 'shell-page.js'), 'utf8'),
    exit: (status) => process.exit(status),
    ...given,
    environment,
    folder,
  })
}

function systemKind(): SystemKind {
  return process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux'
}
