/**
 * Lets one instance run for each user-data folder. The right to run is a lock on a file there, which no other user can
 * take and which the system takes back by itself when the process ends: a killed instance leaves nothing behind, and
 * two starts never both get it. The arguments of the other starts travel through a socket that only the user can find.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { closeSync, constants, mkdirSync, openSync, readFileSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { removeFileSync } from '@/remove-dir'

export interface InstanceLock {
  /** Frees the lock for the next start, which may already wait for it. */
  release(): void
}

/** How long a start tries to reach an instance that runs but does not answer, as when it is just ending. */
const PATIENCE_MS = 15_000

/**
 * Gives nothing when another instance runs, which has then received `argv`. `onSecondStart` returns false while this
 * instance is ending: the other start then waits for the lock.
 */
export async function lockInstance(
  folder: string,
  argv: readonly string[],
  onSecondStart: (argv: string[]) => boolean,
  patience = PATIENCE_MS,
): Promise<InstanceLock | undefined> {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  for (const deadline = Date.now() + patience; ; await sleep(50)) {
    const file = await lockFile(join(folder, 'instance.lock'))
    if (file !== undefined) {
      const letterBox = await openLetterBox(folder, onSecondStart)
      return {
        release() {
          letterBox.close()
          closeSync(file)
        },
      }
    }
    if (await handOver(folder, argv, patience)) return undefined
    if (Date.now() > deadline) throw new Error('The application runs already, but does not answer')
  }
}

/** Flags that lock a file while it is open, for which Node.js has no names: O_EXLOCK and UV_FS_O_EXLOCK. */
const exclusive: Partial<Record<NodeJS.Platform, number>> = {
  darwin: constants.O_NONBLOCK | 0x20,
  win32: 0x10000000,
}

/** Gives the open file, which is locked until it is closed; nothing when another process has locked it. */
async function lockFile(path: string): Promise<number | undefined> {
  const flags = constants.O_CREAT | constants.O_RDWR
  try {
    const file = openSync(path, flags | (exclusive[process.platform] ?? 0), 0o600)
    if (process.platform in exclusive || (await lockOpenFile(file))) return file
    closeSync(file)
    return undefined
  } catch (error) {
    if (['EAGAIN', 'EWOULDBLOCK', 'EBUSY'].includes((error as NodeJS.ErrnoException).code ?? ''))
      return undefined
    throw error
  }
}

/** The lock belongs to the open file, which the helper inherits, and outlives the helper. */
async function lockOpenFile(file: number): Promise<boolean> {
  const helper = spawn('flock', ['-xn', '3'], { stdio: ['ignore', 'ignore', 'ignore', file] })
  const [status] = (await once(helper, 'exit')) as [number | null]
  if (status !== 0 && status !== 1) throw new Error(`The user's folder takes no locks (flock: ${status})`)
  return status === 0
}

/** Call it with the lock held: a socket that is already there was left by a killed instance. */
async function openLetterBox(folder: string, onLetter: (argv: string[]) => boolean): Promise<Server> {
  const server = createServer((socket) => {
    socket.on('error', () => undefined)
    void readLine(socket).then((text) => {
      const argv = parseArguments(text)
      if (!argv || !server.listening || !onLetter(argv)) return void socket.destroy()
      socket.end('taken\n')
    })
  })
  server.listen(newAddress(folder))
  await once(server, 'listening')
  server.unref()
  return server
}

async function handOver(folder: string, argv: readonly string[], patience: number): Promise<boolean> {
  const path = addressIn(folder)
  if (path === undefined) return false
  const socket = connect(path)
  socket.on('error', () => undefined)
  socket.setTimeout(patience, () => socket.destroy())
  socket.write(`${JSON.stringify(argv)}\n`)
  const answer = await readLine(socket)
  socket.destroy()
  return answer === 'taken'
}

/** Windows has no folder for pipes that is the user's own: each instance takes a new name, and writes it down here. */
const pipeNote = (folder: string) => join(folder, 'instance.pipe')

function newAddress(folder: string): string {
  if (process.platform !== 'win32') {
    removeFileSync(socketIn(folder))
    return socketIn(folder)
  }
  const name = `\\\\.\\pipe\\${crypto.randomUUID()}`
  writeFileSync(pipeNote(folder), name)
  return name
}

function addressIn(folder: string): string | undefined {
  if (process.platform !== 'win32') return socketIn(folder)
  try {
    return readFileSync(pipeNote(folder), 'utf8') || undefined
  } catch {
    // The other instance is just starting.
    return undefined
  }
}

function socketIn(folder: string): string {
  const path = join(folder, 'instance.sock')
  if (process.platform !== 'linux' || Buffer.byteLength(path) < 100) return path
  // Linux takes no longer socket paths. The folder's open descriptor gives a short one.
  folders.set(folder, folders.get(folder) ?? openSync(folder, constants.O_RDONLY))
  return `/proc/self/fd/${folders.get(folder)}/instance.sock`
}
const folders = new Map<string, number>()

function parseArguments(text: string | undefined): string[] | undefined {
  try {
    const value: unknown = JSON.parse(text ?? '')
    return Array.isArray(value) && value.every((part) => typeof part === 'string') ? value : undefined
  } catch {
    return undefined
  }
}

/** Each message is one line: a Windows pipe has no end that could be closed alone to show where a message stops. */
function readLine(socket: Socket): Promise<string | undefined> {
  return new Promise((resolve) => {
    let text = ''
    socket.setEncoding('utf8').on('data', (chunk) => {
      text += String(chunk)
      if (text.endsWith('\n')) resolve(text.slice(0, -1))
    })
    socket.on('close', () => resolve(undefined))
  })
}
