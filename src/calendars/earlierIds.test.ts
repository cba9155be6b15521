/*
 * Checks that ids made from a calendar hold no title, and that ids of the earlier form lead to the
 * same ones. The items are matched to `formerIds` by index, so both must keep the same order.
 */
import { expect, test } from 'vitest'
import type { Task } from '../tasks'
import { calendarItems } from './calendarItems'
import { formerId, wordlessId } from './earlierIds'
import { overlayEventNotes } from './eventNotes'

/**
 * The awkward cases: a title that itself ends in a date, an event over two days, since DTEND is
 * exclusive, and two events that share a UID and an hour.
 */
const calendar = `BEGIN:VCALENDAR
BEGIN:VEVENT
SUMMARY:Dr. Smith - 2026-03-09
DTSTART:20260310T090000
END:VEVENT
BEGIN:VEVENT
SUMMARY:Holiday
DTSTART;VALUE=DATE:20260310
DTEND;VALUE=DATE:20260312
END:VEVENT
BEGIN:VEVENT
UID:all
SUMMARY:Yoga
DTSTART:20260310T090000
END:VEVENT
BEGIN:VEVENT
UID:all
SUMMARY:Therapy
DTSTART:20260310T090000
END:VEVENT
END:VCALENDAR`

/** As earlier versions have named them. */
const formerIds = [
  'file:imported-09:00-Dr. Smith - 2026-03-09-2026-03-10',
  'file:imported-00:00-Holiday-2026-03-10-day1',
  'file:imported-00:00-Holiday-2026-03-11-day2',
  'file:all-2026-03-10',
  'file:all-2026-03-10-09:00-Therapy',
]

test('ids hold no word of a title, and what was stored under earlier ones comes to the same', () => {
  const { items } = calendarItems(calendar, { now: new Date('2026-03-10T12:00:00Z'), importSource: 'file' })
  const ids = items.map(({ id }) => id)
  expect(ids.join()).not.toMatch(/smith|holiday|therapy/i)
  const stored = items.map((item, index): Task => ({ ...item, id: formerIds[index] as string }))
  expect(stored.map(wordlessId)).toEqual(ids)
  expect(items.map(wordlessId)).toEqual(ids)
  // The fourth id consists of UID and day without a digest, so it has no former one.
  expect(items.map(formerId)).toEqual([...formerIds.slice(0, 3), undefined, formerIds[4]])
  const notes = Object.fromEntries(formerIds.map(id => [id, { text: id, updatedAt: '' }]))
  expect(overlayEventNotes(items, notes).map(({ eventNote }) => eventNote)).toEqual(formerIds)
})
