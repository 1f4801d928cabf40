/** Asks Windows for what neither Node.js nor a smaller program of the system can tell. */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

const run = promisify(execFile)

/** Runs a script without the user's own settings. Pass values from outside in the environment, never in the script. */
export const powerShell = (script: string): [program: string, args: string[]] => [
  'powershell',
  ['-NoProfile', '-NonInteractive', '-Command', script],
]

/** Begins a script that calls a function of Windows' own libraries, as `$native::Name(…)`. */
export const withNative = (library: string, signature: string): string =>
  '$native = Add-Type -Name Functions -Namespace Native -PassThru -MemberDefinition ' +
  `'[DllImport("${library}.dll")] public static extern ${signature};'; `

export async function askPowerShell(script: string, environment: NodeJS.ProcessEnv): Promise<string> {
  const inAllLetters = `[Console]::OutputEncoding = [Text.Encoding]::UTF8; ${script}`
  const asking = run(...powerShell(inAllLetters), { env: environment, timeout: 20_000, windowsHide: true })
  // PowerShell does not end before its input does.
  asking.child.stdin?.end()
  return (await asking).stdout.trim()
}
