import { letterOf } from '@/letter-of'
import type { SystemKind } from '@/shell/types'

/** A key combination of a menu item, with "CmdOrCtrl" resolved for the running system. */
export interface Accelerator {
  ctrl: boolean
  alt: boolean
  shift: boolean
  meta: boolean
  /** What `KeyboardEvent.key` says, letters in lower case. */
  key: string
}

type Modifier = 'ctrl' | 'alt' | 'shift' | 'meta'

const modifiers: Record<string, Modifier | 'command'> = {
  cmdorctrl: 'command',
  commandorcontrol: 'command',
  ctrl: 'ctrl',
  control: 'ctrl',
  alt: 'alt',
  option: 'alt',
  shift: 'shift',
  cmd: 'meta',
  command: 'meta',
  meta: 'meta',
  super: 'meta',
}

/** Named keys: the name in an accelerator, the event's key, how French keyboards and macOS show it. */
const namedKeys: [name: string, key: string, french: string, symbol: string][] = [
  ['left', 'ArrowLeft', 'Gauche', '←'],
  ['right', 'ArrowRight', 'Droite', '→'],
  ['up', 'ArrowUp', 'Haut', '↑'],
  ['down', 'ArrowDown', 'Bas', '↓'],
  ['space', ' ', 'Espace', 'Espace'],
  ['plus', '+', '+', '+'],
  ['enter', 'Enter', 'Entrée', '↩'],
  ['return', 'Enter', 'Entrée', '↩'],
  ['escape', 'Escape', 'Échap', '⎋'],
  ['esc', 'Escape', 'Échap', '⎋'],
  ['tab', 'Tab', 'Tab', '⇥'],
  ['backspace', 'Backspace', 'Retour arrière', '⌫'],
  ['delete', 'Delete', 'Suppr', '⌦'],
  ['insert', 'Insert', 'Inser', 'Inser'],
  ['home', 'Home', 'Début', '↖'],
  ['end', 'End', 'Fin', '↘'],
  ['pageup', 'PageUp', 'Page préc.', '⇞'],
  ['pagedown', 'PageDown', 'Page suiv.', '⇟'],
]

export function parseAccelerator(text: string, system: SystemKind): Accelerator {
  const accelerator = { ctrl: false, alt: false, shift: false, meta: false, key: '' }
  for (const part of text.toLowerCase().split('+')) {
    const modifier = modifiers[part]
    if (modifier === 'command') accelerator[system === 'darwin' ? 'meta' : 'ctrl'] = true
    else if (modifier) accelerator[modifier] = true
    else accelerator.key = namedKeys.find(([name]) => name === part)?.[1] ?? functionKey(part)
  }
  return accelerator
}

const functionKey = (part: string) => (/^f\d+$/.test(part) ? part.toUpperCase() : part)

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>

export function matches(accelerator: Accelerator, press: KeyPress): boolean {
  const { key } = accelerator
  // Many layouts need Shift for a sign such as "+", which the accelerator then doesn't name.
  const shiftIsPartOfKey = key.length === 1 && !/[a-z0-9 ]/.test(key)
  return (
    press.ctrlKey === accelerator.ctrl &&
    press.altKey === accelerator.alt &&
    press.metaKey === accelerator.meta &&
    (press.shiftKey === accelerator.shift || (press.shiftKey && shiftIsPartOfKey)) &&
    key !== '' &&
    (letterOf(press) === key || press.key === key)
  )
}

/** As the menu shows it: "Ctrl+Maj+F", on macOS "⇧⌘F". */
export function showAccelerator(accelerator: Accelerator, system: SystemKind): string {
  const { ctrl, alt, shift, meta, key } = accelerator
  const named = namedKeys.find(([, eventKey]) => eventKey === key)
  const mac = system === 'darwin'
  const keyName = named?.[mac ? 3 : 2] ?? key.toUpperCase()
  if (mac) return [ctrl && '⌃', alt && '⌥', shift && '⇧', meta && '⌘', keyName].filter(Boolean).join('')
  return [ctrl && 'Ctrl', meta && 'Win', alt && 'Alt', shift && 'Maj', keyName].filter(Boolean).join('+')
}

/** For screen readers, in the form of `aria-keyshortcuts`. */
export function ariaAccelerator({ ctrl, alt, shift, meta, key }: Accelerator): string {
  const keyName = key === ' ' ? 'Space' : key.length === 1 ? key.toUpperCase() : key
  return [ctrl && 'Control', alt && 'Alt', shift && 'Shift', meta && 'Meta', keyName]
    .filter(Boolean)
    .join('+')
}

/** True for the keys with which a text field is edited: a menu item never takes them from it. */
export function editsText(press: KeyPress, system: SystemKind): boolean {
  const command = system === 'darwin' ? press.metaKey : press.ctrlKey
  if (/^F\d+$/.test(press.key) || press.key === 'Escape') return false
  if (command) {
    if (/^(Arrow|Home|End|Backspace|Delete)/.test(press.key)) return true
    const letter = letterOf(press)
    return !press.altKey && (press.shiftKey ? 'vz' : 'acvxyz').includes(letter)
  }
  // On macOS, Option moves by words and types signs; elsewhere Alt belongs to the menu.
  return system === 'darwin' || !press.altKey
}
