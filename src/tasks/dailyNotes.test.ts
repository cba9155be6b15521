/*
 * Checks what is stored when a typed daily note meets one that is there already: its stamp, the
 * vault text it replaced, and the merge with text that came in meanwhile.
 */
import { expect, it } from 'vitest'
import { hasNoteText, withDailyNote } from './dailyNotes'

const now = new Date('2026-03-11T09:00:00.000Z')
/**
 * An hour ahead of `now`: the expected stamps are therefore 10:00:00.001, just after this one, and
 * not 09:00.
 */
const fromFastDevice = { text: 'Rain', lastModified: '2026-03-11T10:00:00.000Z', fromObsidian: true }

it.each([
  ['Sun', { text: 'Sun', lastModified: '2026-03-11T10:00:00.001Z', typedOver: 'Rain' }, true],
  ['  ', { text: '', lastModified: '2026-03-11T10:00:00.001Z', deleted: true, typedOver: 'Rain' }, false],
])('"%s" wins against the note of a device with a fast clock', (text, expected, hasText) => {
  const notes = withDailyNote({ '2026-03-11': fromFastDevice, '2026-03-10': fromFastDevice }, '2026-03-11', text, now)
  expect(notes).toEqual({ '2026-03-11': expected, '2026-03-10': fromFastDevice })
  expect(hasNoteText(notes['2026-03-11'])).toBe(hasText)
})

it.each([
  ['another window has written meanwhile', { ...fromFastDevice, text: 'Rain' }],
  ['an older version stored as a bare text', 'Rain' as never],
])('keeps what %s', (_, note) => {
  const notes = withDailyNote({ '2026-03-11': note }, '2026-03-11', 'Sun', now, '')
  expect(notes['2026-03-11']?.text).toBe('Rain\n\nSun')
})
