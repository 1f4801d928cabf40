import { log } from '@/renderer/utils/log'
import { callShell } from './RemoteService'

/** By the character that is typed, not by the key's position on the keyboard. */
const commands = { c: 'copy', v: 'paste', x: 'cut', a: 'select-all' } as const

/** The keys of the edit commands: the application menu, which would bring them, lacks these commands. */
export const Shortcuts = {
  registerShortcuts(): void {
    document.body.addEventListener('keydown', (event) => {
      const { key, altKey, shiftKey, ctrlKey, metaKey } = event
      if (altKey || shiftKey || !(ctrlKey || metaKey) || !Object.hasOwn(commands, key)) return
      event.preventDefault()
      callShell('window.edit', commands[key as keyof typeof commands]).catch((error: unknown) =>
        log.warn('The edit command was not done: ', error),
      )
    })
  },
}
