/*
 * Checks the rules for stamps and kept fields in the journal's records. The functions take the old
 * records and the time as arguments, so each test chains their results and sets the clock itself.
 */
import { expect, it } from 'vitest'
import { type JournalDraft, withDeletedEntry, withSavedEntry, withSavedNote, withTurnedPin } from './noteChanges'

const now = new Date('2025-03-03T12:34:00Z')
const id = 'entry:1'
const draft = (fields: Partial<JournalDraft> = {}): JournalDraft => ({
  legacy: false,
  date: '2025-03-03',
  text: 'Fog over the river',
  city: '',
  weather: '',
  timeZone: 'Europe/Berlin',
  ...fields,
})

it('dates an entry of today now, and one of another day at its noon', () => {
  expect(withSavedEntry({}, id, draft(), now)[id]?.createdAt).toBe(now.toISOString())
  // 11:00Z is noon one hour ahead of UTC. Only the date is passed to `dayAtNoon`, so the draft's
  // `timeZone` doesn't decide this.
  expect(withSavedEntry({}, id, draft({ date: '2025-02-01' }), now)[id]?.createdAt).toBe('2025-02-01T11:00:00.000Z')
})

it('keeps the moment of an entry until it moves to another day', () => {
  const meta = withSavedEntry({}, id, draft(), now)
  const tomorrow = new Date('2025-03-04T12:00:00Z')
  const edited = withSavedEntry(meta, id, draft({ id, text: 'No fog' }), tomorrow)
  // The date is the same, so the first moment stays although the clock has moved on a day; only
  // `updatedAt` follows it.
  expect(edited[id]).toMatchObject({ text: 'No fog', createdAt: now.toISOString(), updatedAt: tomorrow.toISOString() })
  expect(withSavedEntry(edited, id, draft({ id, date: '2025-02-01' }), tomorrow)[id]?.createdAt).toMatch('2025-02-01')
})

it('brings a deleted entry back when it is saved again', () => {
  const liked = { [id]: { liked: true, updatedAt: '2025-03-03T13:00:00.000Z' } }
  const deleted = withDeletedEntry(liked, id, now)
  // Later than the last change, which came from a device with a fast clock.
  expect(deleted[id]?.deletedAt).toBe('2025-03-03T13:00:00.001Z')
  // `liked` survives both steps because each lays its fields over the previous record.
  expect(withSavedEntry(deleted, id, draft({ id }), now)[id]).toMatchObject({ liked: true, deletedAt: null })
})

it("keeps city and pin of a day's note, and its first moment only once it has a text", () => {
  const day = '2025-03-01'
  // A single space trims to nothing, so this save sets no `createdAt`.
  const meta = withTurnedPin(withSavedNote({}, day, ' ', { city: '广州' }, now), day, now)
  expect(meta[day]).toMatchObject({ city: '广州', pinned: true })
  expect(meta[day]).not.toHaveProperty('createdAt')
  const written = withSavedNote(meta, day, 'Text', {}, now)
  // Saved again days later, the note keeps the moment of its first text.
  expect(withSavedNote(written, day, 'Texts', {}, new Date('2025-03-09'))[day]?.createdAt).toBe(now.toISOString())
})
