/*
 * Checks how records are made, patched and reordered, always with a fixed clock so that stamps can
 * be compared exactly. The fixtures are stamped a month before that clock, so an edit normally
 * gets the time of the clock itself. Several checks use toBe, because records and lists that did
 * not change must stay the same objects.
 */
import { expect, test } from 'vitest'
import { movedProject, newArea, newGoal, newProject, reorderedAreas, withoutArea, withPatch } from './goalChanges'
import { sortProjectsBySortOrder } from './projectOrder'
import type { Area, Goal, Project } from './records'

const now = new Date('2024-05-01T08:00:00.000Z')
const earlier = '2024-04-01T08:00:00.000Z'
const stamps = { createdAt: earlier, updatedAt: earlier }

const project = (id: string, goalId?: string): Project => ({ id, title: id, status: 'active', goalId, ...stamps })
const area = (id: string, order?: number): Area => ({ id, name: id, color: 'bg-blue-500', order, ...stamps })

// The order of the spreads decides this: a goal's fields come after the fresh id, a project's
// before it. The creation time comes last in both, so the caller's is replaced.
test('a goal keeps the id that it came with, a project never does', () => {
  expect(newGoal({ id: 'own', title: 'Swim', createdAt: earlier }, 'fresh', now)).toMatchObject({
    id: 'own',
    status: 'active',
    createdAt: now.toISOString(),
  })
  expect(newProject({ id: 'own', title: 'Swim' }, 'fresh', now).id).toBe('fresh')
})

// The old stamp is an hour ahead of the clock, so the new one is that stamp plus a millisecond.
test('an edit is later than what it replaces, even when that came from a fast clock', () => {
  const ahead: Goal = { id: 'a', title: 'Swim', status: 'active', ...stamps, updatedAt: '2024-05-01T09:00:00.000Z' }
  const goals = [ahead]
  expect(withPatch(goals, 'a', { status: 'completed' }, now)).toEqual([
    { ...ahead, status: 'completed', updatedAt: '2024-05-01T09:00:00.001Z' },
  ])
  expect(withPatch(goals, 'gone', { title: 'x' }, now)).toBe(goals)
})

// A new area goes behind the highest order, 30 + 10 = 40. Reordering numbers by place in the ids,
// so b gets 0 and a gets 10, while c, which is not named, keeps no order.
test('areas are ordered in steps of ten', () => {
  const areas = [area('a', 10), area('b', 30), area('c')]
  expect(newArea(areas, {}, 'd', now).order).toBe(40)
  expect(reorderedAreas(areas, ['b', 'a'], now).map(({ order }) => order)).toEqual([10, 0, undefined])
})

test('goals lose their deleted area, others stay as they are', () => {
  const goals = [newGoal({ title: 'Swim', areaId: 'a' }, '1', now), newGoal({ title: 'Read', areaId: 'b' }, '2', now)]
  const left = withoutArea(goals, 'a', now)
  expect(left[0]?.areaId).toBeUndefined()
  expect(left[1]).toBe(goals[1])
})

const goals = [...'abc'].map(id => ({ id }))

// An entry without a number is a project that was not renumbered, since its group took no part in
// the move. In the first case a2 leaves a for b: both are counted anew from 0, and s1 stays
// untouched. An unknown beforeId puts the project at the very end of the list, yet its number
// counts only its own group, hence a1:10 behind s1.
test.each([
  ['behind the last project of another goal', { id: 'a2', goalId: 'b' }, ['a1:0', 'b1:0', 'a2:10', 's1']],
  ['before a project', { id: 'b1', goalId: 'a', beforeId: 'a1' }, ['b1:0', 'a1:10', 'a2:20', 's1']],
  ['before one that is not there', { id: 'a1', goalId: 'a', beforeId: 'x' }, ['a2:0', 'b1', 's1', 'a1:10']],
  ['out of its goal', { id: 'a1', goalId: null }, ['a2:0', 'b1', 's1:0', 'a1:10']],
  ['into an empty goal', { id: 'a1', goalId: 'c' }, ['a2:0', 'b1', 's1', 'a1:0']],
])('a project moves %s', (_, move, expected) => {
  const projects = [project('a1', 'a'), project('a2', 'a'), project('b1', 'b'), project('s1')]
  const moved = movedProject(projects, move, goals, now)
  expect(moved.map(({ id, sortOrder }) => (sortOrder === undefined ? id : `${id}:${sortOrder}`))).toEqual(expected)
  expect(moved.find(({ id }) => id === move.id)?.goalId ?? null).toBe(move.goalId)
})

// The group is first put in shown order, first, second, third. Then third goes before second, and
// the numbers become 0, 10 and 20.
test('a dropped project stays where it was dropped, whatever order a sync has left in the list', () => {
  const projects = [
    { ...project('third', 'a'), sortOrder: 20 },
    { ...project('first', 'a'), sortOrder: 0 },
    { ...project('second', 'a'), sortOrder: 10 },
  ]
  const moved = movedProject(projects, { id: 'third', goalId: 'a', beforeId: 'second' }, goals, now)
  expect(sortProjectsBySortOrder(moved).map(({ id }) => id)).toEqual(['first', 'third', 'second'])
})

test('the neighbours of a moved project count as hardly changed: elsewhere, somebody may be writing in them', () => {
  const moved = movedProject(
    [project('a'), project('b'), project('c')],
    { id: 'c', goalId: null, beforeId: 'a' },
    [],
    now,
  )
  // Only the moved project gets the time of the clock. The others are stamped one millisecond
  // after their own last change, so an edit made elsewhere since then still wins.
  expect(moved.map(({ id, updatedAt }) => [id, updatedAt])).toEqual([
    ['c', now.toISOString()],
    ['a', '2024-04-01T08:00:00.001Z'],
    ['b', '2024-04-01T08:00:00.001Z'],
  ])
})

// Both count as the group without a goal, because no goal has the id that the lost one names. They
// are therefore numbered together.
test('a project whose goal is gone can be put in order among those without one', () => {
  const projects = [project('lost', 'gone'), project('own')]
  const moved = movedProject(projects, { id: 'own', goalId: null, beforeId: 'lost' }, goals, now)
  expect(moved.map(({ id, sortOrder }) => [id, sortOrder])).toEqual([
    ['own', 0],
    ['lost', 10],
  ])
})
