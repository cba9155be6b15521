/*
 * Checks how a row that has vanished from the planner is explained, and which time its deletion is
 * given. The cases vary the planner's data around one agreed record `a`, last changed at 10:00:00,
 * which stands for the baseline. The last test covers the step before: a task found in two lists
 * is taken out of one, and that row is then reported as vanished.
 */
import { expect, it } from 'vitest'
import type { SyncData } from '../../sync/merge/syncData'
import type { Entity } from './entities'
import { reconcileCrossListDuplicates } from './taskPlaces'
import { classifyVanishedRows, deletionTimeOf } from './vanishedRows'

const at = (time: string) => `2026-03-10T${time}.000Z`
const agreed = (fields: object = {}, kind = 'tasks'): Entity => ({
  _kind: kind,
  value: { id: 'a', lastModified: at('10:00:00'), ...fields },
})
/**
 * Task `a` gave way to `b`. This explains its absence only while `b` itself is found in some list.
 */
const retired = { retiredTaskIds: { a: { retiredAt: at('11:00:00'), successor: 'b' } } }
const inbox = (id: string, time: string) => ({ unscheduledTasks: [{ id, lastModified: at(time) }] })

// Reason, planner data, baseline, a description, and the deletion time where one is checked. The
// slack is five seconds: a tombstone of 09:59:57 is not before 09:59:55 and counts, one of
// 09:59:50 does not.
it.each<[string, SyncData, Entity, string, string?]>([
  ['retired', { ...retired, ...inbox('b', '09:00:00') }, agreed(), 'retired', '11:00:00'],
  ['tombstoned', { deletedTaskIds: { a: at('10:30:00') } }, agreed(), 'tombstoned', '10:30:00'],
  ['tombstoned', { deletedTaskIds: { a: at('09:59:57') } }, agreed(), 'a little before its last change', '10:00:00'],
  ['stale-tombstone', { deletedTaskIds: { a: at('09:59:50') } }, agreed(), 'long before its last change'],
  ['cross-list', inbox('a', '12:00:00'), agreed(), 'moved', '12:00:00'],
  [
    'cross-list',
    { ...inbox('a', '12:00:00'), deletedTaskIds: { a: at('09:00:00') } },
    agreed(),
    'deleted, restored and moved',
    '12:00:00',
  ],
  ['glitch', { goals: [{ id: 'a' }] }, agreed(), 'nothing but another record of its id'],
  ['glitch', {}, agreed({ completed: true }), 'nothing, and done'],
  ['payload-excluded', {}, agreed({ imported: true }), 'an event that each device fetches'],
  ['glitch', {}, agreed({ imported: true, isTaskCalendar: true }), 'a to-do of the calendar'],
  [
    'payload-excluded',
    { multiUserEnabled: true },
    agreed({ imported: true, isTaskCalendar: true }),
    'the same in a household',
  ],
])('%s: %j', (reason, data, entity, _, time) => {
  expect(classifyVanishedRows(['tasks:a'], data, { entityOf: () => entity }).reasons.get('tasks:a')).toBe(reason)
  // The latest known instant wins, so the tombstone of 09:59:57 yields 10:00:00, the record's last
  // change.
  if (time) expect(new Date(deletionTimeOf(data, 'tasks:a', entity)).toISOString()).toBe(at(time))
})

// The row's day, 2026-03-09, sorts before the planner's 2026-03-10 as text, which is enough to
// release it.
it('releases the routines of a day that is over', () => {
  const entity = { ...agreed({}, 'todayRoutines'), _key: '2026-03-09' }
  const { reasons } = classifyVanishedRows(
    ['todayRoutines:a'],
    { routinesDate: '2026-03-10' },
    { entityOf: () => entity },
  )
  expect(reasons.get('todayRoutines:a')).toBe('routine-rollover')
})

it('tells of a task that gave way to one that was itself deleted', () => {
  const data = { ...retired, deletedTaskIds: { b: at('12:00:00') } }
  const { reasons, successorTombstoned } = classifyVanishedRows(['tasks:a'], data, { entityOf: () => agreed() })
  // With `b` in no list and no tombstone for `a`, nothing explains the absence.
  expect(reasons.get('tasks:a')).toBe('glitch')
  expect(successorTombstoned.get('tasks:a')).toBe('b')
})

it('leaves a task in the list where it came last, in the bin at equal times', () => {
  const copies = (time: string) => ({
    tasks: [{ id: 'a', lastModified: at('10:00:00') }],
    recycleBin: [{ id: 'a', lastModified: at(time) }],
  })
  const settle = (time: string, isSuppressed = false) => reconcileCrossListDuplicates(copies(time), () => isSuppressed)
  // `dirty` names the row that was removed, not the one that stayed.
  expect(settle('10:00:00')).toMatchObject({ data: { tasks: [] }, dirty: ['tasks:a'] })
  expect(settle('09:00:00')).toMatchObject({ data: { recycleBin: [] }, dirty: ['recycleBin:a'] })
  expect(settle('09:00:00', true)).toEqual({ data: copies('09:00:00'), dirty: [] })
})
