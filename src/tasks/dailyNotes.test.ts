import { expect, it } from 'vitest'
import { hasNoteText, withDailyNote } from './dailyNotes'

const now = new Date('2026-03-11T09:00:00.000Z')
const fromFastDevice = { text: 'Rain', lastModified: '2026-03-11T10:00:00.000Z', fromObsidian: true }

it.each([
  ['Sun', { text: 'Sun', lastModified: '2026-03-11T10:00:00.001Z' }, true],
  ['  ', { text: '', lastModified: '2026-03-11T10:00:00.001Z', deleted: true }, false],
])('"%s" wins against the note of a device with a fast clock', (text, expected, hasText) => {
  const notes = withDailyNote({ '2026-03-11': fromFastDevice, '2026-03-10': fromFastDevice }, '2026-03-11', text, now)
  expect(notes).toEqual({ '2026-03-11': expected, '2026-03-10': fromFastDevice })
  expect(hasNoteText(notes['2026-03-11'])).toBe(hasText)
})
