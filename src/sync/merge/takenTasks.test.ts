/*
 * Covers the two steps by which merged tasks enter the planner: first the fields that only this
 * device has noted are carried over to incoming tasks, then local items that no shared copy holds
 * are put behind the merged list. Tasks made by `task` are stamped with day 2 unless a case says
 * otherwise, and the expected results rest on that.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { addIncomingItems, carryLocalTaskFields } from './takenTasks'

const at = (day: number) => `2026-03-0${day}T09:00:00.000Z`
const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, lastModified: at(2), ...fields })

it('keeps what only this device has noted down about a task', () => {
  const move = (day: number) => ({ at: day, date: `2026-03-0${day}`, startTime: '09:00' })
  // The null is a value and not a gap, so the own date doesn't replace it. Of the deferrals 2
  // remains, and the two trails are joined with day 1 first.
  const incoming = task('a', { starredDate: null, deferrals: 1, planTrail: [move(2)] })
  const same = task('b')
  const own = task('a', { archived: true, starredDate: '2026-03-01', deferrals: 2, planTrail: [move(1)] })
  expect(carryLocalTaskFields([incoming, same], [own, task('b')])).toEqual([
    { ...incoming, archived: true, deferrals: 2, planTrail: [move(1), move(2)] },
    same,
  ])
})

it('keeps no task in the archive that was opened again elsewhere', () => {
  const reopened = task('a', { completed: false })
  expect(carryLocalTaskFields([reopened], [task('a', { completed: true, archived: true })])).toEqual([reopened])
})

it.each<[string, Partial<Task>, boolean]>([
  ['an event of the device', { _native: true, lastModified: at(1) }, true],
  ['an own task, which the merge has decided about', {}, false],
  ['a deleted one', { id: 'deleted', imported: true }, false],
  ['one that has come in with another list', { id: 'elsewhere', imported: true }, false],
  ['an import that was deleted elsewhere long ago', { imported: true, lastModified: at(1) }, false],
  ['a newer import', { imported: true }, true],
  ['a line of the vault that was deleted there', { importSource: 'obsidian' }, false],
])('keeps on the planner what no shared copy holds: %s', (_, fields, isKept) => {
  // The horizon equals the default stamp, so an import of day 2 is not older and stays, while one
  // of day 1 goes. The native event of day 1 stays because the horizon doesn't govern it by
  // default. Each row keeps the id "item" unless it sets another, but its vault tombstone counts
  // only for the row whose source is the vault.
  const rules = {
    tombstones: { deleted: at(1) },
    deletedObsidianKeys: { item: at(2) },
    excludedIds: new Set(['elsewhere']),
    horizon: at(2),
  }
  const item = task('item', fields)
  expect(addIncomingItems([task('merged')], [item], rules)).toEqual([task('merged'), ...(isKept ? [item] : [])])
})
