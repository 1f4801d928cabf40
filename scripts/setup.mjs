/**
 * Makes a fresh clone runnable: packages, the browser, the build. Does nothing where nothing is missing.
 * Run by itself it installs the packages alone, for tools that need no more: `node scripts/setup.mjs && vite`.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { accessSync, constants, existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { giveUp, root, writing } from './checkout.mjs'
import { findBrowser, hasOnlySnaps } from './find-browser.mjs'

/**
 * Runs a program, and tells whether it succeeded. After Ctrl+C this script waits for the program's end: otherwise the
 * program would run on in the background, and get in the way of the next start. `onInterrupt` can end it sooner, or say
 * why it goes on.
 */
async function run(command, args, { onInterrupt, ...options }) {
  const program = spawn(command, args, { cwd: root, stdio: 'inherit', ...options })
  let isInterrupted = false
  const interrupt = () => {
    isInterrupted = true
    onInterrupt(program)
  }
  const signals = ['SIGINT', 'SIGTERM', 'SIGHUP']
  for (const signal of signals) process.on(signal, interrupt)
  const [status] = await once(program, 'exit').catch(() => [])
  if (isInterrupted) process.exit(130)
  for (const signal of signals) process.off(signal, interrupt)
  return status === 0
}

/**
 * On Windows and macOS only newer versions of Node.js know the system's own certificates, by which a company's proxy is
 * trusted.
 */
const oldestNode = process.platform === 'linux' ? [20, 19] : [22, 15]

function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  const [oldestMajor, oldestMinor] = oldestNode
  if (major < oldestMajor || (major === oldestMajor && minor < oldestMinor))
    giveUp(
      `Ciravel needs Node.js ${oldestNode.join('.')} or newer, and this is ${process.versions.node}: install a newer one and start again.`,
    )
}

/** npm's list of what it has installed, written when all is there. */
const installedList = 'node_modules/.package-lock.json'

/** Whether each package of the lock file is there in its version; what is optional may depend on the system. */
function hasPackages() {
  const read = (path) => JSON.parse(readFileSync(join(root, path), 'utf8')).packages
  try {
    const installed = read(installedList)
    return Object.entries(read('package-lock.json')).every(
      ([path, { version, optional }]) =>
        path === '' ||
        optional ||
        (installed[path]?.version === version && existsSync(join(root, path, 'package.json'))),
    )
  } catch {
    return false
  }
}

async function installPackages() {
  if (hasPackages()) return
  console.log('Installing the packages (once, about a minute)…')
  await writing(() => {
    const folders = [root, join(root, 'node_modules')].filter(existsSync)
    for (const folder of folders) accessSync(folder, constants.W_OK)
    // Otherwise the old list would survive an installation that is cut short, and `hasPackages` would trust it.
    rmSync(join(root, installedList), { force: true })
  })
  const ok = await run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    shell: process.platform === 'win32',
    // Interrupted, npm would finish its work, and then undo it.
    onInterrupt: (npm) => npm.kill('SIGKILL'),
  })
  if (!ok)
    giveUp('The packages could not be installed: check the connection to the npm registry and start again.')
}

/** Debian is the one system on which the browser can be installed without asking anything. */
async function installBrowser() {
  if (process.platform !== 'linux' || !existsSync('/usr/bin/apt-get')) return undefined
  // There the package brings the browser of the Snap store.
  if (/^ID(_LIKE)?=.*ubuntu/m.test(readFileSync('/etc/os-release', 'utf8'))) return undefined
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const apt = (...args) => {
    const [command, ...rest] = [...asRoot, 'apt-get', '-q', ...args]
    return run(command, rest, {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      stdio: 'ignore',
      // Half an installation would leave the system's packages broken.
      onInterrupt: () => console.log('\nStopping as soon as the system’s packages are in order…'),
    })
  }
  console.log('Installing the browser that shows the windows (once)…')
  const ok = (await apt('update')) && (await apt('install', '-y', 'chromium', 'chromium-l10n'))
  return ok ? findBrowser() : undefined
}

/** Everything that a start or a test needs. */
export async function setUp() {
  checkNode()
  await installPackages()
  const chosen = process.env.CIRAVEL_BROWSER
  const browser = findBrowser() ?? (chosen ? undefined : await installBrowser())
  if (hasOnlySnaps())
    giveUp(
      'Chromium from the Snap store can’t be used, but Google Chrome can: install it, or name it in CIRAVEL_BROWSER, and start again.',
    )
  if (!browser && chosen)
    giveUp(
      `CIRAVEL_BROWSER is set to "${chosen}", which is no program: correct or unset it, and start again.`,
    )
  if (!browser)
    giveUp(
      'No Chromium-based browser was found: install Google Chrome, or Chromium from elsewhere than the Snap store, or set CIRAVEL_BROWSER to its program, and start again.',
    )
  process.env.CIRAVEL_BROWSER = browser
  const { buildApplication } = await import('./build.mjs')
  await writing(() => buildApplication())
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  checkNode()
  await installPackages()
}
