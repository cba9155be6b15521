/*
 * Tests how a model's placements are parted into kept and refused ones, how the kept ones enter
 * the lists, and which tasks are offered to a model at all. The cases share one day with two open
 * tasks and two free times. The second test hands the result of checkProposal on to
 * withPlacedTasks, as the planner does, but with a fixed transition id and a fixed present.
 */
import { describe, expect, it } from 'vitest'
import type { Project } from '../../goals'
import type { Task, TaskLists } from '../../tasks'
import type { Placement } from '../prompts/scheduling'
import { checkProposal, withPlacedTasks } from './proposal'
import { tasksToSchedule } from './schedulableTasks'

const day = '2026-03-12'
/**
 * The first task takes 60 minutes; the second has no duration and counts as 30. One id is a string
 * and the other a number, because a model may answer '7' for 7.
 */
const open: Task[] = [
  { id: 'a', title: 'A', duration: 60, priority: 2, deadline: '2026-03-20' },
  { id: 7, title: 'B' },
]
/**
 * 90 and 60 minutes with a gap between them; a placement has to fit into one of them as a whole.
 */
const free = [
  { date: day, start: '09:00', end: '10:30' },
  { date: day, start: '13:00', end: '14:00' },
]
const at = (taskId: Placement['taskId'], time: string, date = day): Placement => ({ taskId, date, time })
/**
 * Refused ids come back as the answer wrote them, placed ones as the task has them. The reasons
 * are dropped, so these cases don't show why something was refused.
 */
const check = (...placements: Placement[]) => {
  const { placed, unplaced } = checkProposal({ placements, unplaceable: [] }, open, free)
  return [placed.map(({ task, startTime }) => `${task.id} ${startTime}`), unplaced.map(({ taskId }) => taskId)]
}

describe('a placement', () => {
  // Each row holds a name, the placements, what is placed and what is refused. From 09:45, 60
  // minutes end at 10:45, after the slot's 10:30; from 12:30 they begin before 13:00. A task may
  // start at 10:00 where another ends, but not at 09:45. A further placement of a placed task is
  // passed over without a refusal, and an earlier refusal disappears once a later placement
  // succeeds.
  it.each<[string, Placement[], string[], Placement['taskId'][]]>([
    ['in free time', [at('a', '09:00'), at('7', '10:00')], ['a 09:00', '7 10:00'], []],
    ['of one digit', [at('a', '9:00')], ['a 09:00'], []],
    ['that reaches beyond it', [at('a', '09:45')], [], ['a']],
    ['over two free times', [at('a', '12:30')], [], ['a']],
    ['on top of another', [at('a', '09:00'), at(7, '09:45')], ['a 09:00'], [7]],
    ['on a day without free time', [at('a', '09:00', '2026-03-13')], [], ['a']],
    ['on no date', [at('a', '09:00', 'tomorrow')], [], ['a']],
    ['at no time', [at('a', '25:00'), at(7, 'noon')], [], ['a', 7]],
    ['of a task that is gone', [at('gone', '09:00')], [], ['gone']],
    ['of a task that has its time', [at('a', '09:00'), at('a', '13:00')], ['a 09:00'], []],
    ['after one that was refused', [at('a', '12:00'), at('a', '13:00')], ['a 13:00'], []],
  ])('%s', (_, placements, placed, unplaced) => {
    expect(check(...placements)).toEqual([placed, unplaced])
  })
})

it('is taken in one change, whatever has gone meanwhile', () => {
  const { placed } = checkProposal({ placements: [at('a', '09:00'), at(7, '13:00')], unplaceable: [] }, open, free)
  const moves = placed.map(move => ({ ...move, transitionId: 'new' }))
  const now = new Date(2026, 2, 11, 9)
  const lists: TaskLists = { tasks: [], unscheduledTasks: open, recurringTasks: [], recycleBin: [] }
  // The inbox ends up empty only if the second move starts from the lists as the first one left
  // them.
  const changed = withPlacedTasks('smartScheduling', lists, moves, now)
  expect(changed?.unscheduledTasks).toEqual([])
  expect(changed?.tasks).toMatchObject([
    { id: 'a', date: day, startTime: '09:00', duration: 60, isAllDay: false },
    { id: 7, date: day, startTime: '13:00', duration: 30, color: 'bg-blue-500' },
  ])
  // A task taken from the inbox loses its deadline. This needs its own check, as toMatchObject
  // ignores additional properties.
  expect(changed?.tasks?.[0]).not.toHaveProperty('deadline')

  // Only 'a' is left, now with a missed day, and 7 is in no list. The move of 7 must neither fail
  // nor add a task, and 'a' keeps its other fields.
  const missed = { ...lists, tasks: [{ ...open[0], id: 'a', title: 'A', date: '2026-03-10', isAllDay: true }] }
  const late = withPlacedTasks('aiReschedule', { ...missed, unscheduledTasks: [] }, moves, now)
  expect(late).toEqual({
    tasks: [{ ...missed.tasks[0], date: day, startTime: '09:00', isAllDay: false, transitionId: 'new' }],
  })
})

it('offers the latest 40 of what is left over, and of the inbox what no project keeps', () => {
  // With 'today', 61 tasks qualify; 'future' lies ahead, 'done' is completed and 'event' is
  // imported. Sorted by start, the last 40 remain, and 'today' is the latest of them.
  const days = Array.from({ length: 60 }, (_, index) => `2026-${index < 30 ? '02' : '01'}-${(index % 28) + 1}`)
  const planner = {
    today: '2026-03-11',
    goalsProjectsEnabled: true,
    projects: [{ id: 'p', title: '', status: 'active' } as Project],
    isVisibleForUser: () => true,
    tasks: [
      { id: 'future', title: '', date: '2026-03-12' },
      { id: 'today', title: '', date: '2026-03-11', startTime: '20:00' },
      { id: 'done', title: '', date: '2026-03-11', completed: true },
      { id: 'event', title: '', date: '2026-03-11', imported: true },
      ...days.map((date, index) => ({ id: index, title: '', date })),
    ],
    unscheduledTasks: [...open, { id: 'p', title: '', projectId: 'p' }],
  }
  const late = tasksToSchedule('aiReschedule', planner)
  expect(late).toHaveLength(40)
  expect(late.at(-1)?.id).toBe('today')
  expect(tasksToSchedule('smartScheduling', planner)).toEqual(open)
  // With projects switched off, the task of project 'p' counts as part of the inbox again: three
  // instead of two.
  expect(tasksToSchedule('smartScheduling', { ...planner, goalsProjectsEnabled: false })).toHaveLength(3)
  const unscheduledTasks = Array.from(
    { length: 340 },
    (_, id): Task => ({ id, title: '', priority: id === 300 ? 3 : 0 }),
  )
  // The only deadline puts 339 first, priority 3 puts 300 second, and the rest follow in the
  // inbox's order from 0, up to 100 in all.
  unscheduledTasks[339] = { id: 339, title: '', deadline: '2026-03-20' }
  const urgent = tasksToSchedule('smartScheduling', { ...planner, unscheduledTasks })
  expect([urgent.length, ...urgent.slice(0, 4).map(({ id }) => id)]).toEqual([100, 339, 300, 0, 1])
  // The inbox lists what a deleted project has left behind.
  expect(tasksToSchedule('smartScheduling', { ...planner, projects: [] })).toHaveLength(3)
})
