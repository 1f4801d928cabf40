/*
 * Holds the lock in one start and lets a second one, in the same process, meet it. Before each
 * test a fresh folder is locked into `running`, which accepts later starts until `isEnding` is set
 * and gathers their arguments in `heard`. The clean-up releases whichever lock `running` holds by
 * then, so a test that wins a new lock must store it there.
 */
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { lockInstance, type InstanceLock } from './single-instance'

let folder: string
let running: InstanceLock | undefined
let heard: string[][]
let isEnding: boolean

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'instance-'))
  heard = []
  isEnding = false
  running = await lockInstance(folder, [], (argv) => !isEnding && heard.push(argv) > 0)
})
afterEach(() => {
  running?.release()
  rmSync(folder, { recursive: true })
})

/** Names of this process's sockets that lie in no folder: any user of the machine could take such a name first. */
function namesOfThisProcess(): string[] {
  const links = readdirSync('/proc/self/fd').map((file) => {
    try {
      return readlinkSync(`/proc/self/fd/${file}`)
    } catch {
      // The listing includes the descriptor that was open for reading the folder itself, which is
      // closed by now.
      return ''
    }
  })
  const sockets = readFileSync('/proc/net/unix', 'utf8')
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
  // The seventh column is the inode and the eighth the name, which starts with @ when it lies in
  // no folder.
  return sockets.flatMap(([, , , , , , inode, name]) =>
    name?.startsWith('@') && links.includes(`socket:[${inode}]`) ? [name] : [],
  )
}

test.runIf(process.platform === 'linux')('the lock has no name that another user could take', () => {
  expect(running).toBeDefined()
  expect(namesOfThisProcess()).toEqual([])
})

test('another start delivers its arguments once, and unchanged', async () => {
  // JSON escapes the line break, so the message still ends at its own newline.
  const argv = ['ciravel://play?title=été\u2028"\n', '']
  expect(await lockInstance(folder, argv, () => true)).toBeUndefined()
  expect(heard).toEqual([argv])
})

test('a start that comes while the running instance ends takes its place', async () => {
  isEnding = true
  const next = lockInstance(folder, [], () => true)
  // Until then the waiting start is refused and tries again every 50 ms.
  setTimeout(() => running?.release(), 200)
  running = await next
  expect(running).toBeDefined()
})

test.skipIf(process.platform === 'win32')('a start need not close its side to be answered', async () => {
  const socket = connect(join(folder, 'instance.sock'))
  socket.write('["fixture:"]\n')
  expect(String(await once(socket, 'data'))).toBe('taken\n')
  socket.destroy()
})

test('a start that the running instance does not answer says so', async () => {
  rmSync(join(folder, process.platform === 'win32' ? 'instance.pipe' : 'instance.sock'))
  await expect(lockInstance(folder, [], () => true, 100)).rejects.toThrow('does not answer')
})
