/**
 * `npm start`: sets up, starts the operator's services where the configuration points at this machine, and opens the
 * application. Arguments go to the application: `npm start -- --headless`.
 */
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { homedir, userInfo } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { giveUp, root } from './checkout.mjs'
import { localOperator } from './local-operator.mjs'
import { setUp } from './setup.mjs'

/** Resolves once the operator answers. It ends with this process, whose end closes its standard input. */
async function startOperator({ port, scheme }) {
  // One certificate for this user, whatever home folder the application is given.
  const folder = join(userInfo().homedir, '.cache', 'ciravel-operator')
  const operator = spawn(
    process.execPath,
    [join(root, 'build/operator/operator.js'), `--port=${port}`, `--scheme=${scheme}`, `--folder=${folder}`],
    { stdio: ['pipe', 'pipe', 'inherit'] },
  )
  for await (const line of createInterface({ input: operator.stdout })) return JSON.parse(line)
  giveUp(
    `The operator’s services did not start, for the reason above: mend that, and start again. For another port than ${port}, copy config/config.json to ${join(homedir(), 'wnx', 'config.json')} and change the port in its addresses.`,
  )
}

const { DISPLAY, WAYLAND_DISPLAY } = process.env
const isHeadless = process.argv.some((argument) => argument.startsWith('--headless'))
if (process.platform === 'linux' && !isHeadless && !DISPLAY && !WAYLAND_DISPLAY)
  giveUp(
    'There is no display to open a window on: start in a desktop session, or without one by "npm start -- --headless".',
  )

/** The process that started this one; npm puts a shell between. */
function npmProcess() {
  if (process.platform !== 'linux' || !process.env.npm_lifecycle_event) return process.ppid
  try {
    const [, name, parent] = /\((.*)\) \S (\d+)/.exec(readFileSync(`/proc/${process.ppid}/stat`, 'utf8'))
    return name === 'sh' ? Number(parent) : process.ppid
  } catch {
    return undefined // It has just ended.
  }
}

// A signal to npm ends npm and at times its shell, but does not reach this process. So it watches npm.
const starter = npmProcess()
const isAbandoned = () => npmProcess() !== starter

await setUp()
if (isAbandoned()) process.exit(1)
const expected = localOperator(homedir())
if (!expected)
  console.log('No address of the configuration begins with https://localhost: no local operator is started.')
const operator = expected && (await startOperator(expected))

let application

/** Starts the application, and starts it again when it asks for a relaunch. The operator keeps running. */
function startApplication() {
  let again = false
  application = spawn(
    process.execPath,
    [
      join(root, 'build/app/main.js'),
      ...(operator ? ['--own-decryption', `--ignore-certificate-errors-spki-list=${operator.spki}`] : []),
      ...process.argv.slice(2),
    ],
    {
      // The channel ends with this process, however it ends, and the application with the channel.
      stdio: ['inherit', 'inherit', 'inherit', 'ipc'],
      env: { ...process.env, ...(operator && { NODE_EXTRA_CA_CERTS: operator.certificate }) },
    },
  )
  application.on('message', (message) => (again = message === 'relaunch'))
  application.on('exit', (status, signal) =>
    again ? startApplication() : process.exit(status ?? (signal ? 1 : 0)),
  )
}
startApplication()

/** The application ends in good order when its channel closes. Windows has no signal that would do the same. */
const quit = () => application.connected && application.disconnect()

setInterval(() => isAbandoned() && quit(), 500).unref()
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, quit)
