/*
 * Checks `toStoredPath` on refused characters, trailing dots and spaces, reserved names, and names
 * that must stay.
 */
import { expect, test } from 'vitest'
import { toStoredPath } from './stored-path'

test.each([
  ['1:*|/a?.m4s', '1___/a_.m4s'],
  ['v1./a.m4s ', 'v1_/a.m4s_'],
  ['CON/nul.tar.gz/com1', 'CON_/nul_.tar.gz/com1_'],
  ['console/../.a', 'console/../.a'],
])('%j is stored as %j', (asked, stored) => expect(toStoredPath(asked)).toBe(stored))
