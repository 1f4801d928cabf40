/**
 * macOS gives links to application bundles only, and as Apple events. A small bundle in the user's data takes them, and
 * starts the application with each link; that start passes the link to the running instance. The bundle is made with
 * tools that every Mac has.
 */
import { execFile } from 'node:child_process'
import { readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { removeDir } from '@/remove-dir'
import type { Applicant } from './applicant'

const run = promisify(execFile)

/** Hands the link to the script in the bundle, and does not wait for its end. */
const receiver = [
  'on open location theLink',
  'set opener to POSIX path of (path to me) & "Contents/Resources/open-link"',
  'do shell script "sh " & quoted form of opener & " " & quoted form of theLink & " > /dev/null 2>&1 &"',
  'end open location',
]

/** Where `lsregister` lies, which tells the system what a bundle opens. */
const LAUNCH_SERVICES =
  '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support'

export async function makeLinkReceiver(scheme: string, applicant: Applicant): Promise<void> {
  const { name, userData, environment, command } = applicant
  const bundle = join(userData, `${name} Links.app`)
  const opener = `exec ${command.map(quoteForShell).join(' ')} "$1"\n`
  // An unchanged bundle stays: a new one would have to ask the user again for the permissions that he gave the former.
  if ((await readFile(openerIn(bundle), 'utf8').catch(() => '')) !== opener) {
    const unfinished = join(userData, 'Unfinished.app')
    await removeDir(unfinished)
    await makeBundle(unfinished, opener, scheme, applicant)
    await removeDir(bundle)
    await rename(unfinished, bundle)
  }
  const env = { ...environment, PATH: `${environment['PATH']}:${LAUNCH_SERVICES}` }
  await run('lsregister', ['-f', bundle], { env, timeout: 10_000 })
}

async function makeBundle(
  bundle: string,
  opener: string,
  scheme: string,
  { name, environment }: Applicant,
): Promise<void> {
  const tool = (program: string, ...args: string[]) =>
    run(program, args, { env: environment, timeout: 30_000 })
  const set = (key: string, type: string, value: string) =>
    tool('plutil', '-replace', key, type, value, join(bundle, 'Contents', 'Info.plist'))

  await tool('osacompile', '-o', bundle, ...receiver.flatMap((line) => ['-e', line]))
  await writeFile(openerIn(bundle), opener)
  await set('CFBundleIdentifier', '-string', `${name.toLowerCase().replace(/[^a-z0-9]+/g, '-')}.links`)
  const types = [{ CFBundleURLName: name, CFBundleURLSchemes: [scheme] }]
  await set('CFBundleURLTypes', '-json', JSON.stringify(types))
  // Otherwise the bundle shows in the Dock for a moment at every link.
  await set('LSUIElement', '-bool', 'YES')
  // The changes have broken the bundle's signature. `codesign` refuses files with notes of the Finder, so `xattr`
  // removes these first.
  await tool('xattr', '-cr', bundle)
  await tool('codesign', '--force', '--sign', '-', bundle)
}

const openerIn = (bundle: string) => join(bundle, 'Contents', 'Resources', 'open-link')

const quoteForShell = (part: string) => `'${part.replaceAll("'", String.raw`'\''`)}'`
