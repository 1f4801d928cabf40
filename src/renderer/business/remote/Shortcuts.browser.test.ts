/*
 * Presses real key combinations in the browser and checks which edit command, if any, reaches the
 * shell. A row without a command expects no call: Shift or Alt beside Control rules the shortcut
 * out, as does a bare letter.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Shortcuts } from './Shortcuts'

test('the edit commands have their usual keys, and no others', async () => {
  const call = vi.fn(async () => undefined)
  Object.defineProperty(window, 'shell', { value: { call } })
  Shortcuts.registerShortcuts()
  const cases: [keys: string, command?: string][] = [
    ['{Control>}c{/Control}', 'copy'],
    ['{Control>}v{/Control}', 'paste'],
    ['{Meta>}x{/Meta}', 'cut'],
    ['{Control>}a{/Control}', 'select-all'],
    ['{Control>}{Shift>}c{/Shift}{/Control}'],
    ['{Control>}{Alt>}c{/Alt}{/Control}'],
    ['c'],
  ]
  for (const [keys, command] of cases) {
    call.mockClear()
    await userEvent.keyboard(keys)
    expect(call.mock.calls, keys).toEqual(command ? [['window.edit', command]] : [])
  }
})
