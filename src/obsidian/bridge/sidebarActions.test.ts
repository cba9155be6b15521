/*
 * Classifies one tick per case, then applies two ticks to the lists twice. Both tests build on the
 * same lists and fixed clock, and each case overrides only the tick fields it is about.
 */
import { expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { applySidebarActions, classifySidebarActions, type Tick } from './sidebarActions'

const now = new Date('2026-03-11T09:00:00Z')
const lists = {
  tasks: [{ id: 'new', title: 'Call' } as Task],
  unscheduledTasks: [],
  recycleBin: [],
  recurringTasks: [{ id: 'water', completedDates: ['2026-03-10'] } as unknown as RecurringTask],
}
const tick = (fields: Partial<Tick>): Tick => ({
  ...{ actionId: '1', type: 'task_complete', createdAt: '2026-03-11T08:00:00Z', completedAt: '2026-03-11T08:00:00Z' },
  ...fields,
})

// The default tick is one hour old, so an unknown task is held; the one from March 4 is seven days
// and one hour old, just past the limit.
it.each([
  ['a task that has another id now', { taskId: 'old' }, 'apply'],
  ['a day of a series', { templateId: 'water', instanceDate: '2026-03-11' }, 'apply'],
  ['a deleted task', { taskId: 'gone' }, 'stale'],
  ['a task that is yet to come', { taskId: 'unknown' }, 'hold'],
  ['one that has not come for a week', { taskId: 'unknown', createdAt: '2026-03-04T08:00:00Z' }, 'stale'],
  ['something else', { type: 'task_bake', taskId: 'new' }, 'stale'],
] as const)('knows what to do about %s', (_, fields, outcome) => {
  const known = {
    ...lists,
    now,
    isGone: (id: string) => id === 'gone',
    // The id is translated before the lookup, so 'old' finds the listed 'new'.
    presentId: (id: string) => (id === 'old' ? 'new' : id),
  }
  expect(classifySidebarActions([tick(fields)], known)[outcome]).toHaveLength(1)
})

// The second pass must skip both ticks and hand back the same object.
it('ticks what is open, once', () => {
  const ticks = [tick({ taskId: 'new' }), tick({ templateId: 'water', instanceDate: '2026-03-11' })]
  const done = applySidebarActions(lists, ticks, now)
  expect(done.tasks).toMatchObject([{ completed: true, transitionId: expect.any(String) }])
  expect(done.recurringTasks[0]?.completedDates).toEqual(['2026-03-10', '2026-03-11'])
  expect(applySidebarActions(done, ticks, now)).toBe(done)
})
