/*
 * Checks how day notes and journal records become one list, and how that list is ordered, searched
 * and dated. Where an entry has no usable zone, the expected times are one hour ahead of UTC, so
 * those cases rely on a device clock set that way in March.
 */
import { expect, it, vi } from 'vitest'
import { buildJournalEntries, commentsOf, dateAndTime, findEntries, formatEntryTime } from './journalEntries'

const at = (day: number) => `2025-03-0${day}T12:00:00.000Z`
const own = (day: number, fields = {}) => ({
  date: `2025-03-0${day}`,
  text: `Entry ${day}`,
  createdAt: at(day),
  ...fields,
})
const textsOf = (...input: Parameters<typeof buildJournalEntries>) =>
  buildJournalEntries(...input).map(({ text }) => text)

// The pinned note leads although its day is the oldest; the rest run from day 5 down to 2, notes
// and entries mixed. Left out are the deleted entry and both items dated 30 February.
it('joins the notes of days with entries of its own, pinned ones first', () => {
  const notes = {
    '2025-03-01': { text: 'Note 1', lastModified: at(1) },
    '2025-03-04': { text: 'Note 4', lastModified: at(4) },
    '2025-02-30': 'No such day',
  }
  const meta = {
    '2025-03-01': { pinned: true, city: '广州' },
    'entry:2': own(2),
    'entry:5': own(5),
    'entry:6': own(6, { deletedAt: at(7) }),
    'entry:7': own(7, { date: '2025-02-30' }),
  }
  expect(textsOf(notes, meta)).toEqual(['Note 1', 'Entry 5', 'Note 4', 'Entry 2'])
  expect(buildJournalEntries(notes, meta)[0]).toMatchObject({ id: '2025-03-01', legacy: true, city: '广州' })
})

// A note may be a bare string or an object, and a deleted one is not listed. Without the pin, the
// newer day comes first.
it('lists notes with the pinned ones first', () => {
  const lastModified = ''
  const notes = {
    '2025-03-01': 'One',
    '2025-03-02': { text: 'Two', lastModified },
    '2025-03-03': { text: '', lastModified, deleted: true },
  }
  const pinned = { '2025-03-01': { pinned: true } }
  expect(textsOf(notes, pinned)).toEqual(['One', 'Two'])
  expect(textsOf(notes, {})).toEqual(['Two', 'One'])
})

// Entry 1 was written on the 6th but is for the 1st, so it stands below Entry 5.
it('goes by the day that an entry is for, not by that of its writing', () => {
  const meta = { 'entry:1': own(1, { createdAt: at(6) }), 'entry:5': own(5) }
  expect(textsOf({}, meta)).toEqual(['Entry 5', 'Entry 1'])
})

// A note last modified at the very moment of the deletion stays hidden; one modified later is
// shown.
it('hides a deleted note until its day is written anew', () => {
  const meta = { '2025-03-01': { deletedAt: at(2) } }
  expect(textsOf({ '2025-03-01': { text: 'Old', lastModified: at(2) } }, meta)).toEqual([])
  expect(textsOf({ '2025-03-01': { text: 'New', lastModified: at(3) } }, meta)).toEqual(['New'])
})

// Case, accents and outer spaces do not matter: "orleans" finds "Orléans". A date can be searched
// in either form, but "5年3月" finds nothing although it is the tail of "2025年3月". Only Entry 2 is
// liked, so "entry 1" among liked ones gives none.
it.each([
  ['entry', false, 3],
  ['广州', false, 1],
  ['2025-03', false, 3],
  ['orleans', false, 1],
  ['', true, 1],
  ['entry 1', true, 0],
  ['3月1日 ', false, 1],
  ['2025年3月', false, 3],
  ['5年3月', false, 0],
])('finds "%s", only liked ones: %s', (search, likedOnly, count) => {
  const meta = {
    'entry:1': own(1, { city: '广州' }),
    'entry:2': own(2, { liked: true }),
    'entry:3': own(3, { city: 'Orléans' }),
  }
  expect(findEntries(buildJournalEntries({}, meta), search, likedOnly)).toHaveLength(count)
})

// The day comes from `date` and the clock time from `createdAt`. Kiritimati is 14 hours ahead, so
// 12:30 UTC on the 5th is 02:30 on the 6th there, yet the 5th is shown. An unknown zone falls back
// to the device's, and an unreadable `createdAt` leaves the bare date.
it.each([
  [{ createdAt: at(1), timeZone: 'Asia/Shanghai' }, '2025/03/01 20:00'],
  [{ createdAt: at(1), timeZone: 'Moon/Base' }, '2025/03/01 13:00'],
  [{ date: '2025-03-01' }, '2025/03/01 12:00'],
  [{ createdAt: 'soon', date: '2025-03-01' }, '2025-03-01'],
  // Written up some days later, and on a journey far from here.
  [{ createdAt: '2025-03-05T09:30:00.000Z', date: '2025-03-01' }, '2025/03/01 10:30'],
  [{ createdAt: '2025-03-05T09:30:00.000Z', date: '2025-03-05', timeZone: 'Pacific/Kiritimati' }, '2025/03/05 23:30'],
  [{ createdAt: '2025-03-05T12:30:00.000Z', date: '2025-03-05', timeZone: 'Pacific/Kiritimati' }, '2025/03/05 02:30'],
  [{ createdAt: '2025-02-28T23:05:00.000Z' }, '2025/03/01 00:05'],
])('tells the time of %o', (entry, time) => expect(formatEntryTime(entry, dateAndTime)).toBe(time))

// Both zones are tried in one run, so a formatter that remembered the first would fail: noon UTC
// is 13:00 in Berlin and 21:00 in Tokyo.
it('tells the time by the clock of a device that has travelled', () => {
  const times = ['Europe/Berlin', 'Asia/Tokyo'].map(zone => {
    vi.stubEnv('TZ', zone)
    return formatEntryTime({ createdAt: at(5), date: '2025-03-05' }, dateAndTime)
  })
  // Undone before the check, so that a failure does not leave the zone changed for later cases.
  vi.unstubAllEnvs()
  expect(times).toEqual(['2025/03/05 13:00', '2025/03/05 21:00'])
})

// The later note is put first in the object, so the order has to come from `createdAt`.
it('lists private notes from the oldest on', () => {
  const comments = { a: { id: 'a', text: 'Later', createdAt: at(2) }, b: { id: 'b', text: 'First', createdAt: at(1) } }
  expect(commentsOf({ comments }).map(({ text }) => text)).toEqual(['First', 'Later'])
})
