import type { SystemKind } from '@/shell/types'
import { matches, parseAccelerator } from './accelerators'

/** With Ctrl, or Cmd on macOS. */
const letters = [...'DEFGJKLNOPRSTUW']
const lettersWithShift = [...'ABCDGIJMNOPRTW', 'Delete']
const keys = ['F3', 'Shift+F3', 'F5', 'Shift+F5', 'CmdOrCtrl+F5', 'CmdOrCtrl+F4', 'F6', 'F7', 'F11', 'F12']
const zoom = ['Plus', '=', '-', '_', '0'].map((key) => `CmdOrCtrl+${key}`)
/** On macOS these edit text, or are the system's: Cmd+H hides the application. */
const keysButOnMac = [
  'F1',
  'F10',
  'Ctrl+H',
  'Shift+Escape',
  'Alt+Left',
  'Alt+Right',
  'Alt+Home',
  'Alt+E',
  'Alt+F',
]

/**
 * Knows the keys by which the browser would reload, leave, close or enlarge the page, or open its own windows and bars.
 * A desktop application has none of these, but its menu may use the keys.
 */
export function browserCommands(system: SystemKind): (event: KeyboardEvent) => boolean {
  const accelerators = [
    ...letters.map((letter) => `CmdOrCtrl+${letter}`),
    ...lettersWithShift.map((letter) => `CmdOrCtrl+Shift+${letter}`),
    ...keys,
    ...zoom,
    ...(system === 'darwin' ? [] : keysButOnMac),
  ].map((key) => parseAccelerator(key, system))
  return (event) => accelerators.some((accelerator) => matches(accelerator, event))
}
