import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { SystemKind } from '../../types'

const openers: Record<SystemKind, [program: string, ...args: string[]]> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
  linux: ['xdg-open'],
}

/** Opens a web address in the system's own browser. Addresses of other kinds could start anything. */
export async function openExternal(
  address: string,
  system: SystemKind,
  environment: NodeJS.ProcessEnv,
): Promise<void> {
  const url = new URL(address)
  if (!['http:', 'https:'].includes(url.protocol)) throw new Error(`Not a web address: ${url.protocol}`)
  const [program, ...args] = openers[system]
  const child = spawn(program, [...args, url.href], { stdio: 'ignore', detached: true, env: environment })
  await once(child, 'spawn')
  child.unref()
}
