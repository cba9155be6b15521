/*
 * Checks that a note is stored under the event's id as text, and that it is laid only over
 * imported events that are not from the task calendar. Unchanged tasks and lists must come back as
 * the same objects, which the `toBe` lines pin.
 */
import { expect, test } from 'vitest'
import { overlayEventNotes, withEventNote } from './eventNotes'

const now = new Date('2024-05-01T08:00:00Z')
const event = { id: 7, title: 'Standup', imported: true }

test('a note is kept under the id as text, and a blank one goes', () => {
  const notes = withEventNote({}, 7, 'Bring cake', now)
  expect(notes).toEqual({ '7': { text: 'Bring cake', updatedAt: now.toISOString() } })
  expect(withEventNote(notes, '7', '  ', now)).toEqual({})
})

test('only events of feeds show a note, and lose one that is no longer there', () => {
  const notes = withEventNote(withEventNote({}, 7, 'Bring cake', now), 'todo', 'Mine', now)
  const todo = { id: 'todo', title: 'Pay', imported: true, isTaskCalendar: true }
  const stale = { id: 8, title: 'Lunch', imported: true, eventNote: 'Old' }
  const shown = overlayEventNotes([event, todo, stale], notes)
  expect(shown).toEqual([{ ...event, eventNote: 'Bring cake' }, todo, { id: 8, title: 'Lunch', imported: true }])
  expect(shown[1]).toBe(todo)
  // The notes are in place already, so the input array itself is returned.
  expect(overlayEventNotes(shown, notes)).toBe(shown)
})
