/*
 * Checks how notes, stored apart from the events, find their event again after it was moved, its
 * series changed or the time zone did. `withEventNote` makes the stored notes, and
 * `overlayEventNotes` shows on which events they land. Some checks go by identity, as unchanged
 * tasks and lists must come back as the same objects.
 */
import { afterEach, expect, test } from 'vitest'
import type { Task } from '../tasks'
import { calendarItems } from './calendarItems'
import { type EventNotes, overlayEventNotes, withEventNote } from './eventNotes'

const now = new Date('2024-05-01T08:00:00Z')
const event = { id: 7, title: 'Standup', imported: true }

const { TZ } = process.env
afterEach(() => {
  process.env.TZ = TZ
})

test('a note is kept under the id as text, and a blank one goes', () => {
  const notes = withEventNote({}, event, 'Bring cake', now)
  expect(notes).toEqual({ '7': { text: 'Bring cake', updatedAt: now.toISOString() } })
  expect(withEventNote(notes, event, '  ', now)).toEqual({})
})

test('only what is from a calendar shows a note, and loses one that is no longer there', () => {
  const own = { id: 'own', title: 'Pay' }
  const notes = withEventNote(withEventNote({}, event, 'Bring cake', now), own, 'Mine', now)
  const stale = { id: 8, title: 'Lunch', imported: true, eventNote: 'Old' }
  const shown = overlayEventNotes([event, own, stale], notes)
  expect(shown).toEqual([{ ...event, eventNote: 'Bring cake' }, own, { id: 8, title: 'Lunch', imported: true }])
  expect(shown[1]).toBe(own)
  expect(overlayEventNotes(shown, notes)).toBe(shown)
})

test.each([
  ['a single event', {}, 'a-2024-05-06', 'a-2024-05-08', 'a-2024-05-09'],
  [
    'a day of a series',
    { originalDate: '2024-05-06' },
    'a-2024-05-06',
    'a-2024-05-08~2024-05-06',
    'a-2024-05-07~2024-05-06',
  ],
])('the note of %s that is moved goes along', (_, fields, before, after, later) => {
  const at = (id: string) => ({ title: 'Standup', imported: true, icalUid: 'a', ...fields, id })
  const noteOn = (id: string, notes: EventNotes) => overlayEventNotes([at(id)], notes)[0]?.eventNote
  // Of the same series but without a `date`, so it cannot be picked as the nearest day either.
  const neighbour = { ...at('a-2024-05-08'), isRecurringSeries: true, originalDate: undefined }

  const notes = withEventNote({}, at(before), 'Bring cake', now)
  expect([noteOn(after, notes), noteOn(later, notes)]).toEqual(['Bring cake', 'Bring cake'])
  expect(overlayEventNotes([neighbour], notes)[0]?.eventNote).toBeUndefined()
  // The note still stands under the old id, and is removed because it shows on this event.
  expect(withEventNote(notes, at(after), '', now)).toEqual({})
  const changed = withEventNote(notes, at(after), 'Bring tea', now)
  expect([Object.keys(changed), noteOn(later, changed)]).toEqual([[after], 'Bring tea'])
})

test('while the day of a series is missing, its note shows on the nearest one that the calendar has', () => {
  const days = (...dates: string[]) =>
    dates.map(date => ({ id: `a-${date}`, title: 'A', imported: true, icalUid: 'a', isRecurringSeries: true, date }))
  const [mondays, wednesdays] = [days('2024-05-06', '2024-05-13'), days('2024-05-08', '2024-05-15')]
  const noted = (events: Task[], notes: EventNotes) =>
    overlayEventNotes(events, notes, '2024-05-01').map(({ eventNote }) => eventNote)
  let notes = withEventNote({}, mondays[0] as Task, 'Bring cake', now)
  notes = withEventNote(notes, days('2024-04-29')[0] as Task, 'Long ago', now)
  // May 6 is two days from May 8 and nine from May 15, so the first Wednesday gets the note. The
  // one of April 29 lies before `since` and shows nowhere.
  expect(noted(wednesdays, notes)).toEqual(['Bring cake', undefined])
  expect(noted(mondays, notes)).toEqual(['Bring cake', undefined])

  // A day may have two now: whoever edits it has both before him.
  notes = withEventNote(notes, wednesdays[0] as Task, 'Bring tea', now)
  expect(noted(wednesdays, notes)).toEqual(['Bring cake\n\nBring tea', undefined])
  // Given the whole list and `since`, the edit replaces both notes that showed on this day, not
  // just the one under its own id.
  notes = withEventNote(notes, wednesdays[0] as Task, 'Both', now, { tasks: wednesdays, since: '2024-05-01' })
  expect(noted(wednesdays, notes)).toEqual(['Both', undefined])
  expect(Object.keys(notes)).toEqual(['a-2024-04-29', 'a-2024-05-08'])
})

test('the notes on a daily call stay with their days on a journey, also when one is changed there', () => {
  const text = ['VCALENDAR', 'VEVENT'].map(name => `BEGIN:${name}`).join('\n')
  const daily = `${text}\nUID:a\nSUMMARY:Call\nDTSTART:20240501T230000Z\nRRULE:FREQ=DAILY;COUNT=5\nEND:VEVENT\nEND:VCALENDAR`
  let notes: EventNotes = {}
  // Made anew at each call, because the dates in the ids follow the time zone set at that moment.
  const calls = () => calendarItems(daily, { now }).items
  const write = (index: number, note: string) => {
    notes = withEventNote(notes, calls()[index] as Task, note, now, { tasks: calls(), since: '2024-04-01' })
  }
  const shown = () => overlayEventNotes(calls(), notes, '2024-04-01').map(({ eventNote }) => eventNote ?? '')

  process.env.TZ = 'UTC'
  write(1, 'One')
  write(2, 'Two')
  process.env.TZ = 'Europe/Berlin'
  // 23:00 UTC is 01:00 of the next day in Berlin. By id alone, the note written for May 2 would
  // land on the first call; its `startsAt` keeps it on the second.
  expect(shown()).toEqual(['', 'One', 'Two', '', ''])
  // The second call is now on May 3, the day under which "Two" was stored in UTC. That note stays,
  // and the new one gets a plus after its id.
  write(1, 'New')
  expect(shown()).toEqual(['', 'New', 'Two', '', ''])
  process.env.TZ = 'UTC'
  expect(shown()).toEqual(['', 'New', 'Two', '', ''])
  write(1, '')
  expect(shown()).toEqual(['', '', 'Two', '', ''])
})
