/*
 * Checks that comparing two planners names the rows that came, changed or went, and that each id
 * leads back to its record. The cases share one planner and copy it for the second reading,
 * because sameness is judged by object identity.
 */
import { expect, it } from 'vitest'
import { changedRows } from './changedRows'
import { getLocalEntity, rowText } from './entities'

const tasks = Array.from({ length: 1000 }, (_, index) => ({ id: `t${index}`, title: `Task ${index}` }))
const planner = {
  tasks,
  goals: [{ id: 'g:1' }],
  users: [{ id: 1, syncId: 'ann' }, { id: 2 }],
  dailyNotes: { '2026-03-10': { text: 'Tea' } },
  habitLogs: {},
  habitLogTimestamps: {},
  weatherZip: '1010',
}

it('names the rows that differ between two readings', () => {
  // Dropping `t0` moves every later task up one place, yet only `t500` and `new` may be reported:
  // records are matched by id, not by place.
  const renamed = { ...tasks[500], id: 't500', title: 'Renamed' }
  const after = {
    ...planner,
    tasks: [...tasks.with(500, renamed).slice(1), { id: 'new', title: 'New' }],
    goals: [],
    dailyNotes: { ...planner.dailyNotes, '2026-03-11': { text: 'Milk' } },
    habitLogTimestamps: { x: '' },
  }
  const { changed, vanished } = changedRows(planner, after)
  expect(changed.sort()).toEqual(['dailyNotes:2026-03-11', 'singleton:habitLogs', 'tasks:new', 'tasks:t500'])
  expect(vanished.sort()).toEqual(['goals:g:1', 'tasks:t0'])
})

it('takes nothing for vanished while a list is still being read', () => {
  // The key is missing here, not empty: `goals: []` above does make `g:1` vanish.
  const { goals: _, ...reading } = planner
  expect(changedRows(planner, reading)).toEqual({ changed: [], vanished: [] })
})

it('finds every row again by its id', () => {
  const { changed } = changedRows(null, planner)
  // The last 2 are `habitLogs`, which carries its timestamps in the same row, and `weatherZip`.
  expect(changed).toHaveLength(1000 + 1 + 2 + 1 + 2)
  expect(changed.filter(entityId => !getLocalEntity(planner, entityId))).toEqual([])
  expect(getLocalEntity(planner, 'users:ann')?.value).toBe(planner.users[0])
  expect(getLocalEntity(planner, 'singleton:habitLogTimestamps')).toBeNull()
  const entity = getLocalEntity(planner, 'singleton:habitLogs')
  expect(entity && rowText(entity)).toBe(
    '{"_kind":"singleton","_key":"habitLogs","value":{},"_extra":{"habitLogTimestamps":{}}}',
  )
})
