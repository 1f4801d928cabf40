/**
 * Lets one instance run for each user-data folder. The right to run is something that the system takes back by itself
 * when the process ends: a killed instance leaves nothing behind, and two starts never both get it. The arguments of
 * the other starts travel through a socket that only the user can reach.
 */
import { createHash } from 'node:crypto'
import { closeSync, constants, mkdirSync, openSync, rmSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

export interface InstanceLock {
  /** Hands over to the next start, which waits meanwhile. */
  release(): void
}

/** How long a start tries to reach an instance that runs but does not answer, as when it is just ending. */
const PATIENCE_MS = 15_000

/** Gives nothing when another instance runs: that one has then got the arguments. */
export async function lockInstance(
  folder: string,
  argv: readonly string[],
  onSecondStart: (argv: string[]) => void,
): Promise<InstanceLock | undefined> {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const id = createHash('sha256').update(folder).digest('hex').slice(0, 24)
  for (const deadline = Date.now() + PATIENCE_MS; ; await sleep(50)) {
    const giveBack = await takeRight(folder, id)
    if (giveBack) {
      const letterBox = await openLetterBox(folder, id, onSecondStart)
      return {
        release() {
          letterBox.close()
          giveBack()
        },
      }
    }
    if (await handOver(folder, id, argv)) return undefined
    if (Date.now() > deadline) return undefined
  }
}

type GiveBack = () => void

async function takeRight(folder: string, id: string): Promise<GiveBack | undefined> {
  if (process.platform === 'darwin') return lockFile(join(folder, 'instance.lock'))
  // A name without a file on Linux, a named pipe on Windows: both vanish with their process.
  const name = process.platform === 'win32' ? pipeName(id, 'lock') : `\0shell-${process.getuid?.()}-${id}`
  const server = await listen(createServer(), name)
  return server && (() => void server.close())
}

function lockFile(path: string): GiveBack | undefined {
  // Asks macOS to lock the file together with opening it; Node.js has no name for it.
  const exclusiveLock = 0x20
  try {
    const file = openSync(path, constants.O_CREAT | constants.O_RDWR | constants.O_NONBLOCK | exclusiveLock)
    return () => closeSync(file)
  } catch (error) {
    if (['EAGAIN', 'EWOULDBLOCK'].includes((error as NodeJS.ErrnoException).code ?? '')) return undefined
    throw error
  }
}

/** Only the holder of the right opens it, so what lies there is a dead instance's. */
async function openLetterBox(
  folder: string,
  id: string,
  onLetter: (argv: string[]) => void,
): Promise<Server> {
  const server = createServer({ allowHalfOpen: true }, (socket) => {
    socket.on('error', () => undefined)
    void readAll(socket).then((text) => {
      const argv = parseArguments(text)
      if (!argv || !server.listening) return void socket.destroy()
      onLetter(argv)
      socket.end('taken')
    })
  })
  const path = letterBoxPath(folder, id)
  if (process.platform !== 'win32') rmSync(path, { force: true })
  if (!(await listen(server, path))) throw new Error(`Other starts cannot be heard at ${path}`)
  return server
}

async function handOver(folder: string, id: string, argv: readonly string[]): Promise<boolean> {
  const socket = connect({ path: letterBoxPath(folder, id), allowHalfOpen: true })
  socket.on('error', () => undefined)
  socket.setTimeout(PATIENCE_MS, () => socket.destroy())
  socket.end(JSON.stringify(argv))
  return (await readAll(socket)) === 'taken'
}

const pipeName = (id: string, use: string) => `\\\\.\\pipe\\shell-${id}-${use}`

function letterBoxPath(folder: string, id: string): string {
  if (process.platform === 'win32') return pipeName(id, 'starts')
  const path = join(folder, 'instance.sock')
  if (process.platform !== 'linux' || Buffer.byteLength(path) < 100) return path
  // The system takes no longer addresses, but one by way of the open folder.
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

function readAll(socket: Socket): Promise<string | undefined> {
  return new Promise((resolve) => {
    const chunks: Buffer[] = []
    socket.on('data', (chunk: Buffer) => chunks.push(chunk))
    socket.on('end', () => resolve(Buffer.concat(chunks).toString()))
    socket.on('close', () => resolve(undefined))
  })
}

/** Gives nothing when another process listens there already. */
function listen(server: Server, path: string): Promise<Server | undefined> {
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE' || error.code === 'EACCES') resolve(undefined)
      else reject(error)
    })
    server.listen(path, () => resolve(server))
    server.unref()
  })
}
