import type { ShellUi, UiHost } from './types'

export type * from './types'

export function createShellUi(host: UiHost): ShellUi {
  throw new Error(`The shell's parts in the page are not there yet (${host.system})`)
}
