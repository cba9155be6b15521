/*
 * Two readers share one device and one stored map, and each must see only what is theirs. The
 * tests go round in one pattern: take a reader's view, change it, and write it back into the
 * common map before anyone looks again.
 */
import { expect, it } from 'vitest'
import type { NotesReader } from '../../tasks'
import { withDeletedEntry, withPatchedEntry, withTurnedPin } from './noteChanges'
import { seenMeta, withSeenMeta } from './ownMeta'

const day = '2026-03-11'
const now = new Date('2026-03-11T09:00:00Z')
const ann: NotesReader = { users: ['ann'], isShared: true }
const bo = { ...ann, users: ['bo'] }

it('keeps what belongs to a day’s note to whoever uses the device', () => {
  // Neither record names an owner, so both readers start from these.
  const common = withTurnedPin({ 'entry:1': { text: 'Trip' } }, day, now)
  const deleted = withSeenMeta(common, withDeletedEntry(seenMeta(common, ann), day, now), ann)
  expect(seenMeta(deleted, ann)[day]?.deletedAt).toBeTruthy()
  // Ann's deletion of the day leaves Bo's view as it was.
  expect(seenMeta(deleted, bo)).toEqual(common)
  const written = withSeenMeta(deleted, { ...seenMeta(deleted, ann), 'entry:2': { text: 'Gift' } }, ann)
  expect([ann, bo].map(reader => 'entry:2' in seenMeta(written, reader))).toEqual([true, false])
  const gone = withSeenMeta(written, withDeletedEntry(seenMeta(written, ann), 'entry:2', now), ann)
  // Ownership has to survive deletion and return, or Ann's entry would turn up in Bo's view.
  const back = withSeenMeta(gone, withPatchedEntry(seenMeta(gone, ann), 'entry:2', { text: 'Gift' }), ann)
  expect([ann, bo].map(reader => 'entry:2' in seenMeta(back, reader))).toEqual([true, false])
  const alone: NotesReader = { users: [], isShared: false }
  // For a reader who shares with nobody, the very same object comes back, not an equal copy.
  expect(seenMeta(common, alone)).toBe(common)
  expect(withSeenMeta(common, deleted, alone)).toBe(deleted)
  // The second device of somebody's account knows of no household.
  const elsewhere = seenMeta(
    { [`${day}:ann`]: { liked: true }, 'entry:2': { ownerSyncId: 'ann' } },
    { ...alone, isAnybodys: true },
  )
  expect(elsewhere).toEqual({ [day]: { liked: true }, 'entry:2': { ownerSyncId: 'ann' } })
})
