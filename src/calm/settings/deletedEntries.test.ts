/*
 * Checks that diary entries deleted on this device can be found in a backup file and brought back
 * from it. deletedEntryIds picks the ids, and withEntriesBack gives those entries new stamps
 * within a copy of the file. The first test runs a whole import against a store in memory; the
 * second looks only at the payload, where entries of several people lie side by side.
 */
import { expect, it } from 'vitest'
import { buildHushBackup, fetchImportBackup } from '../../accounts'
import { everybodysReader } from '../../tasks'
import { buildJournalEntries } from '../journal/journalEntries'
import { deletedEntryIds, withEntriesBack } from './deletedEntries'

const importBackup = await fetchImportBackup()

/**
 * The order written, deleted, now matters: the deletion is later than the text in the file, so a
 * plain import keeps it, while a stamp of now beats both.
 */
const [written, deleted] = ['2026-03-01T08:00:00.000Z', '2026-03-05T08:00:00.000Z']
const now = new Date('2026-03-11T08:00:00Z')
const notesKey = 'dar-adarave-daily-notes'
const metaKey = 'hush-journal-meta'

it('brings back the entries of a file that were deleted here, if that is wished', () => {
  const entry = { date: '2026-03-02', text: 'An entry', updatedAt: written }
  const file = buildHushBackup(
    {
      [notesKey]: JSON.stringify({
        '2026-03-01': { text: 'A day', lastModified: written },
        '2026-03-03': { text: 'Here still', lastModified: written },
      }),
      [metaKey]: JSON.stringify({ 'entry:1': entry }),
    },
    now,
  )
  const own = {
    reader: everybodysReader,
    notes: {
      '2026-03-01': { text: '', lastModified: deleted, deleted: true },
      '2026-03-03': { text: 'Here still', lastModified: written },
    },
    meta: {
      '2026-03-01': { deletedAt: deleted, updatedAt: deleted },
      'entry:1': { deletedAt: deleted, updatedAt: deleted },
    },
  }
  const ids = deletedEntryIds(file, own)
  // 2026-03-03 is in the file too, but still present here, so it is not among the deleted.
  expect(ids.toSorted()).toEqual(['2026-03-01', 'entry:1'])

  // Each call starts from a new map, so the first import leaves nothing behind for the second.
  const textsAfter = (backup: typeof file) => {
    const texts = new Map([
      [notesKey, JSON.stringify(own.notes)],
      [metaKey, JSON.stringify(own.meta)],
    ])
    const store = {
      read: (key: string) => texts.get(key) ?? null,
      write: (key: string, text: string) => texts.set(key, text),
      remove: (key: string) => texts.delete(key),
    }
    importBackup(backup, now, store)
    const [notes, meta] = [notesKey, metaKey].map(key => JSON.parse(texts.get(key) ?? ''))
    return buildJournalEntries(notes, meta).map(({ text }) => text)
  }
  expect(textsAfter(file)).toEqual(['Here still'])
  expect(textsAfter(withEntriesBack(file, ids, own, now))).toEqual(['Here still', 'An entry', 'A day'])
})

it('knows the deleted entries of whoever uses the device, and gives them back to nobody else', () => {
  const day = (date: string, text: string) => [date, { text, lastModified: written }]
  const notes = Object.fromEntries([
    day('2026-03-01:ann', 'Gift'),
    day('2026-03-01:bo', 'Paint'),
    day('2026-03-02', 'Trip'),
  ])
  const file = buildHushBackup({ [notesKey]: JSON.stringify(notes) }, now)
  const gone = { text: '', lastModified: deleted, deleted: true }
  const reader = { users: ['ann'], isShared: true }
  // These notes are keyed by plain date, as ann sees them, while the file keeps hers under
  // 2026-03-01:ann.
  const own = { reader, notes: { '2026-03-01': gone, '2026-03-02': gone }, meta: {} }
  const ids = deletedEntryIds(file, own)
  expect(ids.toSorted()).toEqual(['2026-03-01', '2026-03-02'])
  const back = JSON.parse(withEntriesBack(file, ids, own, now).payload[notesKey] ?? '')
  const lastModified = now.toISOString()
  // Trip has no name in its key, so it stays as it was and ann gets a restamped copy under
  // 2026-03-02:ann. Bo's Paint keeps its old stamp.
  expect(back).toEqual({
    ...notes,
    '2026-03-01:ann': { text: 'Gift', lastModified },
    '2026-03-02:ann': { text: 'Trip', lastModified },
  })
})
