/*
 * Checks `shownNoteText` on text between two other lines: task lines lose their marks and the
 * backslash in a title, while plain text and fenced lines come back unchanged.
 */
import { expect, it } from 'vitest'
import { shownNoteText } from './shownNote'

it.each([
  ['- [x] 14:00 Dentist [completed:: 2026-03-10T15:00:00+01:00] ^tl-k3v9x2qa', '- [x] 14:00 Dentist'],
  ['\t- [X] Milk 📅 2026-03-12 ✅ 2026-03-10\r', '\t- [X] Milk'],
  ['Rain ✅ 2026-03-10 ^tl-k3v9x2qa', 'Rain ✅ 2026-03-10 ^tl-k3v9x2qa'],
  ['- [ ] 2026-03-12 10\\:00 train ^tl-k3v9x2qa', '- [ ] 2026-03-12 10:00 train'],
  ['```\n- [x] Example ✅ 2026-03-10\n```', '```\n- [x] Example ✅ 2026-03-10\n```'],
])('%j is read as %j', (line, shown) => {
  expect(shownNoteText(`Words\n${line}\n`)).toBe(`Words\n${shown}\n`)
})
