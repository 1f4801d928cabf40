import { spawn, type ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import type { SystemKind } from '../../types'

const openers: Record<SystemKind, string[]> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  linux: ['xdg-open'],
}

/** Milliseconds to wait for a program to fail. One that runs longer can be the browser itself. */
const COMPLAINT = 5000

/** Opens a web address in the system's own browser. Addresses of other kinds could start anything. */
export async function openExternal(
  address: string,
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
): Promise<void> {
  const url = new URL(address)
  if (!['http:', 'https:'].includes(url.protocol)) throw new Error(`Not a web address: ${url.protocol}`)
  await startProgram([...openers[system], url.href], environment)
}

/** The program outlives this application. */
export async function startProgram(command: string[], environment: NodeJS.ProcessEnv): Promise<void> {
  const [program = '', ...args] = command
  const child = spawn(program, args, { stdio: 'ignore', detached: true, env: environment })
  await once(child, 'spawn')
  child.unref()
  await Promise.race([successOf(child), sleep(COMPLAINT, undefined, { ref: false })])
}

async function successOf(program: ChildProcess): Promise<void> {
  const [code] = (await once(program, 'exit')) as [number | null]
  if (code) throw new Error(`${program.spawnfile} ended with ${code}`)
}
