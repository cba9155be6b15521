/*
 * Feeds small local and remote copies to the two merges and checks the merged result together with
 * the flags that tell which side must change. Stamps differ only in their minute, so a case reads
 * as an order of events.
 */
import { describe, expect, it } from 'vitest'
import { mergeListById, mergeRoutineDefinitions } from './mergeLists'

const at = (minute: number) => new Date(Date.UTC(2025, 2, 4, 9, minute)).toISOString()
/**
 * Without a minute there is no `updatedAt` at all, which counts as the epoch: such a record falls
 * even to a tombstone of minute 0.
 */
const record = (id: string | number, minute?: number, note?: string) => ({
  id,
  ...(minute !== undefined && { updatedAt: at(minute) }),
  ...(note && { note }),
})

describe('mergeListById', () => {
  // Each row: title, local, remote, tombstones, merged ids with their notes, localChanged,
  // remoteChanged. A tombstone wins only when strictly later than the stamp, and an unreadable one
  // is NaN, which is later than nothing.
  const cases = [
    [
      'the later copy, at its old place',
      [record(1, 1), record(2, 1)],
      [record(1, 2, 'new')],
      {},
      ['1new', '2'],
      true,
      true,
    ],
    ['the local copy at equal times', [record(1, 1, 'mine')], [record(1, 1, 'theirs')], {}, ['1mine'], false, false],
    [
      'no record older than its tombstone',
      [record(1, 1), record(2)],
      [record(3, 1)],
      { 1: at(2), 2: at(0), 3: at(2) },
      [],
      true,
      true,
    ],
    ['a record as old as its tombstone', [record(1, 2)], [record(1, 2)], { 1: at(2) }, ['1'], false, false],
    [
      'a copy restored after the deletion',
      [record(1, 1)],
      [record(1, 3, 'back')],
      { 1: at(2) },
      ['1back'],
      true,
      false,
    ],
    ['a record whose tombstone is unreadable', [record(1)], [], { 1: 'yesterday' }, ['1'], false, true],
  ] as const
  it.each(cases)('keeps %s', (_, local, remote, tombstones, merged, localChanged, remoteChanged) => {
    const result = mergeListById<{ id: string | number; note?: string }>(local, remote, tombstones)
    expect(result.merged.map(item => `${item.id}${item.note ?? ''}`)).toEqual(merged)
    expect(result).toMatchObject({ localChanged, remoteChanged })
  })

  it('sees a deletion and a second copy also among records that both sides share', () => {
    const [first, second, third] = [record(1, 1), record(2, 1), record(3, 1)]
    // Id 1 comes twice from the remote side: the copy of minute 2 wins and takes the first place.
    // Record 2 goes although both lists hold the same object.
    const { merged } = mergeListById([first, second, third], [first, second, third, record(1, 2, 'later')], {
      2: at(2),
    })
    expect(merged).toEqual([record(1, 2, 'later'), third])
  })

  it('lets go what the other side no longer keeps, but nothing without a stamp', () => {
    // The boundary is minute 3: record 1 goes, record 3 of minute 5 stays and is news to the other
    // side, as is record 2.
    expect(mergeListById([record(1, 1), record(2), record(3, 5)], [], {}, at(3))).toEqual({
      merged: [record(2), record(3, 5)],
      localChanged: true,
      remoteChanged: true,
    })
  })
})

describe('mergeRoutineDefinitions', () => {
  const chip = (id: string, minute: number, ownerSyncId?: string) => ({ id, lastModified: at(minute), ownerSyncId })

  it('joins the buckets of both sides, and prefers an owned chip to a newer one', () => {
    const owned = chip('stretch', 1, 'ann')
    const result = mergeRoutineDefinitions(
      { monday: [chip('stretch', 5)], everyday: [chip('read', 1)] },
      { monday: [owned, chip('walk', 1)], sunday: [chip('swim', 1)] },
    )
    // `remoteChanged` comes from `everyday` alone, a bucket that the remote side lacks.
    expect(result).toEqual({
      merged: { monday: [owned, chip('walk', 1)], everyday: [chip('read', 1)], sunday: [chip('swim', 1)] },
      localChanged: true,
      remoteChanged: true,
    })
  })

  it('drops a chip as old as its tombstone, and keeps one that was changed later', () => {
    const result = mergeRoutineDefinitions(
      { monday: [chip('a', 2), chip('b', 3)] },
      { monday: [chip('c', 2), chip('b', 3)] },
      { a: at(2), b: at(2), c: at(2) },
    )
    // Chips go at equal instants too, unlike list records: `a` goes here and `c` there, and each
    // sets the flag of its side.
    expect(result).toEqual({ merged: { monday: [chip('b', 3)] }, localChanged: true, remoteChanged: true })
  })
})
