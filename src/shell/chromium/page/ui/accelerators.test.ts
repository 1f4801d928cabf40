/*
 * Checks how accelerators are shown on Windows and macOS, and which key presses they match on
 * Windows, with layouts where a key's sign differs from its place.
 */
import { expect, test } from 'vitest'
import { matches, parseAccelerator, showAccelerator } from './accelerators'

test.each([
  ['CmdOrCtrl+Shift+F', 'Ctrl+Maj+F', '⇧⌘F'],
  ['CommandOrControl+,', 'Ctrl+,', '⌘,'],
  ['F11', 'F11', 'F11'],
  ['Alt+Left', 'Alt+Gauche', '⌥←'],
])('%s is shown as French users know it', (text, french, symbols) => {
  expect(showAccelerator(parseAccelerator(text, 'win32'), 'win32')).toBe(french)
  expect(showAccelerator(parseAccelerator(text, 'darwin'), 'darwin')).toBe(symbols)
})

/**
 * Each case names just the modifiers that are held; spread over these, the others count as
 * released.
 */
const none = { ctrlKey: false, altKey: false, shiftKey: false, metaKey: false }

// For "Ctrl+1" the press has the key "&", so the match has to come from the code "Digit1".
test.each([
  [
    'the letter of the layout counts, not its place',
    'Ctrl+A',
    { key: 'a', code: 'KeyQ', ctrlKey: true },
    true,
  ],
  ['', 'Ctrl+Q', { key: 'a', code: 'KeyQ', ctrlKey: true }, false],
  [
    'digits lie behind Shift on French keyboards',
    'Ctrl+1',
    { key: '&', code: 'Digit1', ctrlKey: true },
    true,
  ],
  ['a sign may need Shift', 'Ctrl+Plus', { key: '+', code: 'Equal', ctrlKey: true, shiftKey: true }, true],
  ['other alphabets go by the place', 'Ctrl+R', { key: 'к', code: 'KeyR', ctrlKey: true }, true],
  ['one modifier too many', 'Ctrl+R', { key: 'R', code: 'KeyR', ctrlKey: true, shiftKey: true }, false],
])('%s (%s)', (_, text, press, expected) => {
  expect(matches(parseAccelerator(text, 'win32'), { ...none, ...press })).toBe(expected)
})
