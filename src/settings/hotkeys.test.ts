/*
 * Checks which key presses hotkeyOf turns into a hotkey, how it writes them, and which it refuses
 * with null.
 */
import { expect, it } from 'vitest'
import { hotkeyOf } from './hotkeys'

/**
 * Builds just the fields that hotkeyOf reads. Held modifiers are looked up as substrings, so their
 * order in the text has no effect on the press.
 */
const press = (key: string, code: string, held = '') => ({
  key,
  code,
  metaKey: held.includes('Cmd'),
  ctrlKey: held.includes('Ctrl'),
  altKey: held.includes('Alt'),
  shiftKey: held.includes('Shift'),
})

// Rows with a sign or a foreign letter as the key rely on the code: for ˚ from KeyK with Alt held,
// the K comes from the code, which gives Alt+K.
it.each([
  ['a modifier alone waits', press('Shift', 'ShiftLeft', 'Shift'), null],
  ['Shift with a letter', press('A', 'KeyA', 'Shift'), 'Shift+A'],
  ['modifiers have one order', press('k', 'KeyK', 'Shift Alt Ctrl Cmd'), 'Cmd+Ctrl+Alt+Shift+K'],
  ['the space bar', press(' ', 'Space', 'Ctrl'), 'Ctrl+Space'],
  ['a key with a name', press('F5', 'F5'), 'F5'],
  ['Option gives signs', press('˚', 'KeyK', 'Alt'), 'Alt+K'],
  ['Option and the space bar give a no-break space', press('\u00a0', 'Space', 'Alt'), 'Alt+Space'],
  ['another alphabet', press('л', 'KeyK', 'Cmd'), 'Cmd+K'],
  ['Tab walks on', press('Tab', 'Tab'), null],
  ['and back', press('Tab', 'Tab', 'Shift'), null],
  ['Escape closes', press('Escape', 'Escape'), null],
  ['Tab with a modifier', press('Tab', 'Tab', 'Ctrl'), 'Ctrl+Tab'],
])('%s', (_, pressed, hotkey) => {
  expect(hotkeyOf(pressed)).toBe(hotkey)
})
