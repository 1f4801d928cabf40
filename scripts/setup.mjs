/** Makes a fresh clone runnable: packages, the browser, the build. Does nothing where nothing is missing. */
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findBrowser } from './find-browser.mjs'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** Ends the program with one sentence that says what to do. */
export function giveUp(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

function run(command, args, options = {}) {
  const done = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options })
  return done.status === 0
}

/** On Windows and macOS only newer ones know the system's own certificates, by which a company's proxy is trusted. */
const oldestNode = process.platform === 'linux' ? [20, 19] : [22, 15]

function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  const [oldestMajor, oldestMinor] = oldestNode
  if (major < oldestMajor || (major === oldestMajor && minor < oldestMinor))
    giveUp(
      `Ciravel needs Node.js ${oldestNode.join('.')} or newer, and this is ${process.versions.node}: install a newer one and start again.`,
    )
}

/** Whether each package of the lock file is there in its version; what is optional may depend on the system. */
function hasPackages() {
  const read = (path) => JSON.parse(readFileSync(join(root, path), 'utf8')).packages
  try {
    const installed = read('node_modules/.package-lock.json')
    return Object.entries(read('package-lock.json')).every(
      ([path, { version, optional }]) => path === '' || optional || installed[path]?.version === version,
    )
  } catch {
    return false
  }
}

function installPackages() {
  if (hasPackages()) return
  console.log('Installing the packages (once)…')
  const ok = run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    shell: process.platform === 'win32',
  })
  if (!ok)
    giveUp('The packages could not be installed: check the connection to the npm registry and start again.')
}

/** Debian's family is the one system on which the browser can be installed without asking anything. */
function installBrowser() {
  if (process.platform !== 'linux' || !existsSync('/usr/bin/apt-get')) return undefined
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const apt = (...args) => {
    const [command, ...rest] = [...asRoot, 'apt-get', '-q', ...args]
    return run(command, rest, { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }, stdio: 'ignore' })
  }
  console.log('Installing the browser that shows the windows (once)…')
  return apt('update') && apt('install', '-y', 'chromium', 'chromium-l10n') ? findBrowser() : undefined
}

/** Everything that a start or a test needs. */
export async function setUp() {
  checkNode()
  installPackages()
  const chosen = process.env.CIRAVEL_BROWSER
  const browser = findBrowser() ?? (chosen ? undefined : installBrowser())
  if (!browser && chosen)
    giveUp(
      `CIRAVEL_BROWSER is set to "${chosen}", which is no program: correct or unset it, and start again.`,
    )
  if (!browser)
    giveUp(
      'No Chromium-based browser was found: install Chromium or Google Chrome, or set CIRAVEL_BROWSER to its program, and start again.',
    )
  process.env.CIRAVEL_BROWSER = browser
  const { buildApplication } = await import('./build.mjs')
  await buildApplication()
}
