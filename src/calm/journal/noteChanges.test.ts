/*
 * Follows the journal's records through saving, deleting, pinning and undoing. The functions take
 * a map of records and the present moment and return a map, so the tests chain them by handing one
 * result to the next. Stamps can be compared exactly because the clock is always passed in.
 */
import { expect, it } from 'vitest'
import {
  type EntryState,
  type JournalDraft,
  withDeletedEntry,
  withoutChange,
  withRecordAgain,
  withSavedEntry,
  withSavedNote,
  withTurnedPin,
} from './noteChanges'

const now = new Date('2025-03-03T12:34:00Z')
const id = 'entry:1'
/**
 * A new entry of the journal's own, for the same day as the fixed clock.
 */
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
  // Noon is 11:00 UTC here, so the expectation holds where local time is one hour ahead of UTC.
  // The draft's time zone is only stored; the moment is worked out from the date alone.
  expect(withSavedEntry({}, id, draft({ date: '2025-02-01' }), now)[id]?.createdAt).toBe('2025-02-01T11:00:00.000Z')
})

it('keeps the moment of an entry until it moves to another day', () => {
  const meta = withSavedEntry({}, id, draft(), now)
  const tomorrow = new Date('2025-03-04T12:00:00Z')
  // The date is unchanged, so createdAt is carried over although the clock now shows another day.
  // Only updatedAt moves.
  const edited = withSavedEntry(meta, id, draft({ id, text: 'No fog' }), tomorrow)
  expect(edited[id]).toMatchObject({ text: 'No fog', createdAt: now.toISOString(), updatedAt: tomorrow.toISOString() })
  expect(withSavedEntry(edited, id, draft({ id, date: '2025-02-01' }), tomorrow)[id]?.createdAt).toMatch('2025-02-01')
})

it('brings a deleted entry back when it is saved again', () => {
  // This stamp is 26 minutes ahead of the fixed clock. A deletion stamped with the clock's own
  // time would look older than the change it follows.
  const liked = { [id]: { liked: true, updatedAt: '2025-03-03T13:00:00.000Z' } }
  const deleted = withDeletedEntry(liked, id, now)
  // Later than the last change, which came from a device with a fast clock.
  expect(deleted[id]?.deletedAt).toBe('2025-03-03T13:00:00.001Z')
  const back = withSavedEntry(deleted, id, draft({ id }), now)[id]
  expect(back).toMatchObject({ text: 'Fog over the river', deletedAt: null })
  // The like went with the deletion, which keeps only stamps, so saving again has nothing to
  // inherit it from.
  expect(back).not.toHaveProperty('liked')
})

it('leaves nothing of what was deleted but the stamps, and clears away what earlier versions have left', () => {
  const stamps = { deletedAt: '2025-03-02T12:00:00.000Z', updatedAt: '2025-03-02T12:00:00.000Z' }
  const written = { text: 'Fog', city: '广州', pinned: true, createdAt: '2025-03-01T12:00:00.000Z' }
  // Two records deleted but still full, two day notes that hold a text, and an entry whose text
  // belongs in its record. Deleting a single one of them settles the others too.
  const earlier = {
    'entry:2': { ...written, ...stamps },
    '2025-03-01': { ...written, ...stamps },
    '2025-03-02': written,
    '2025-03-03': written,
    [id]: written,
  }
  // What a day's note may keep: everything but the text, which stands in the planner's daily
  // notes.
  const { text: _, ...facts } = written
  const meta = withDeletedEntry(earlier, '2025-03-03', now)
  const deleted = { deletedAt: now.toISOString(), updatedAt: now.toISOString() }
  expect(meta).toEqual({
    'entry:2': stamps,
    '2025-03-01': stamps,
    '2025-03-02': facts,
    '2025-03-03': deleted,
    [id]: written,
  })
  // The next note of the day is a new one, also when the deletion was an earlier version's.
  const next = { createdAt: now.toISOString(), updatedAt: now.toISOString(), deletedAt: null }
  // The old createdAt of 1 March must not return: a deleted record counts as empty, so the new
  // note begins now.
  expect(withSavedNote(earlier, '2025-03-01', 'Sun', {}, now)['2025-03-01']).toEqual(next)
})

it('keeps the time at which an entry was begun before midnight', () => {
  // At one hour ahead of UTC this is 23:57 on 3 March, and the save below comes at 00:05 on the
  // 4th. The clock no longer falls on the entry's day, so the moment of the first letter is taken.
  const begunAt = '2025-03-03T22:57:00.000Z'
  const afterMidnight = new Date('2025-03-03T23:05:00Z')
  expect(withSavedEntry({}, id, draft({ begunAt }), afterMidnight)[id]?.createdAt).toBe(begunAt)
  expect(withSavedNote({}, '2025-03-03', 'Fog', {}, afterMidnight, begunAt)['2025-03-03']?.createdAt).toBe(begunAt)
})

it("keeps city and pin of a day's note, and its first moment only once it has a text", () => {
  const day = '2025-03-01'
  // A blank text still saves the city but sets no createdAt. Otherwise the note would be dated
  // before anything was written.
  const meta = withTurnedPin(withSavedNote({}, day, ' ', { city: '广州' }, now), day, now)
  expect(meta[day]).toMatchObject({ city: '广州', pinned: true })
  expect(meta[day]).not.toHaveProperty('createdAt')
  const written = withSavedNote(meta, day, 'Text', {}, now)
  expect(withSavedNote(written, day, 'Texts', {}, new Date('2025-03-09'))[day]?.createdAt).toBe(now.toISOString())
})

const entry = (text: string, record = {}): EntryState => ({ text, record })
/**
 * A deleted day's note as undo meets it: no text, only the two stamps.
 */
const gone = entry('', { deletedAt: now.toISOString(), updatedAt: now.toISOString() })
const comment = (id: string) => ({ [id]: { id, text: id } })

// The columns are the state before the change, the state after it, the present state and the
// expected result. Null means that undo declines. In the last case the change was a deletion:
// filled present fields win, so 12°C stays, while the empty city gives way to 广州.
it.each<[string, EntryState, EntryState, EntryState, EntryState | null]>([
  [
    'an edit goes, and what was written below it stays',
    entry('Fog\nTea'),
    entry('Sun\nTea'),
    entry('Sun\nTea\nBread'),
    entry('Fog\nTea\nBread'),
  ],
  ['an edit of what was deleted since is left alone', entry('A'), entry('B'), gone, null],
  ['what was written on since is not deleted', entry(''), entry('B'), entry('B, and C'), null],
  [
    'a deleted one returns beside what was written on its day since',
    entry('A', { pinned: true, city: '广州', weather: '30°C', comments: comment('mine') }),
    gone,
    entry('B', { deletedAt: null, city: '', weather: '12°C', comments: comment('new') }),
    entry('B\n\nA', {
      pinned: true,
      city: '广州',
      weather: '12°C',
      comments: { ...comment('new'), ...comment('mine') },
      deletedAt: null,
    }),
  ],
])('undo: %s', (_, from, to, present, expected) => {
  expect(withoutChange({ from, to }, present)).toEqual(expected)
})

it('puts a record in the place of the present one, and deletes an entry that has lost its text', () => {
  const meta = { '2025-03-03': { pinned: true }, [id]: { text: 'Fog' } }
  const updatedAt = now.toISOString()
  // The pin is gone because the record is replaced, not merged. Only the old updatedAt is carried
  // over, so that the new stamp can come after it.
  expect(withRecordAgain(meta, '2025-03-03', { city: '广州' }, now)['2025-03-03']).toEqual({
    city: '广州',
    deletedAt: null,
    updatedAt,
  })
  // An entry of its own without a text would be an empty shell, so it becomes a deletion. A day's
  // note may lack one here, since its text is kept elsewhere.
  expect(withRecordAgain(meta, id, {}, now)[id]).toEqual({ deletedAt: updatedAt, updatedAt })
})
