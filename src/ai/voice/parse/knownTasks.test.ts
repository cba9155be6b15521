/*
 * Checks what a model is told of the tasks, and which task a text is then taken to mean. Each case
 * builds small lists around a fixed today and hands them over through `known`, so no result hangs
 * on the clock. The ids are made of date and title, which lets a table name the task it expects.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../../tasks'
import { buildTaskContextForAI, type KnownTasks, resolveTaskMatch } from './knownTasks'

const today = '2026-03-11'
/**
 * Whoever is assigned, a task with such a list counts as somebody else's.
 */
const seen = ({ assignedUserSyncIds }: Pick<Task, 'assignedUserSyncIds'>) => !assignedUserSyncIds
const known = (tasks: Task[], unscheduledTasks: Task[] = []): KnownTasks => ({
  tasks,
  unscheduledTasks,
  today,
  isVisibleForUser: seen,
})
const on = (date: string, title: string, more: Partial<Task> = {}): Task => ({
  id: `${date} ${title}`,
  title,
  date,
  ...more,
})
const waiting = (title: string, more: Partial<Task> = {}): Task => ({ id: title, title, ...more })

it('tells a model what is planned from yesterday on, and what waits', () => {
  // Only the first two are told: the 9th lies before yesterday, and the others are imported, an
  // example or not visible.
  const planned = [
    on('2026-03-10', '[Report](https://a.example/#draft) #work', { startTime: '09:00', duration: 45, completed: true }),
    on('2026-03-12', 'Fair', { startTime: '00:00', isAllDay: true }),
    on('2026-03-09', 'Long ago'),
    on(today, 'Appointment', { imported: true }),
    on(today, 'Example', { isExample: true }),
    on(today, "Somebody else's", { assignedUserSyncIds: ['ben'] }),
  ]
  const inbox = [
    waiting('Tax', { priority: 3, deadline: '2026-03-20', duration: 60 }),
    waiting('Read'),
    waiting('Dream', { bucketId: 'b1' }),
    waiting('Done', { completed: true }),
  ]
  // The fair has a start time, but as an all-day task it is told without one. 30min stands where
  // no duration is set.
  expect(buildTaskContextForAI(known(planned, inbox))).toBe(`"Report #work" — 2026-03-10 at 09:00, 45min [COMPLETED]
"Fair" — 2026-03-12, 30min
"Tax" — inbox, 60min, priority: high, deadline: 2026-03-20
"Read" — inbox, 30min`)
  expect(buildTaskContextForAI(known([]))).toBe('No tasks currently.')
})

it('tells of the nearest days when there is much to tell', () => {
  const far = Array.from({ length: 40 }, (_, index) => on('2026-06-01', `far ${index}`))
  // 42 tasks compete for 40 places. By date, today and Friday come first and leave 38 to the far
  // ones, 0 to 37. The lines then keep the order of the list, so the two nearest days stand last.
  const told = buildTaskContextForAI(known([...far, on('2026-03-13', 'Friday'), on(today, 'Today')])).split('\n')
  expect(told).toHaveLength(40)
  expect(told.slice(-3)).toEqual([
    expect.stringContaining('far 37'),
    expect.stringContaining('Friday'),
    expect.stringContaining('Today'),
  ])
})

it.each<[string, Task[], Task[], string | undefined]>([
  [
    'the coming one, not that of years ago',
    [on('2023-03-10', 'Standup'), on(today, 'Standup')],
    [],
    `${today} Standup`,
  ],
  ['the shortest title', [on(today, 'Standup notes'), on(today, 'Standup')], [], `${today} Standup`],
  ['the plan before the inbox', [on(today, 'Standup notes')], [waiting('Standup')], `${today} Standup notes`],
  ['the inbox before the past', [on('2026-03-01', 'Standup')], [waiting('Standup')], 'Standup'],
  ['the latest of the past', [on('2026-03-02', 'Standup'), on('2023-03-01', 'Standup')], [], '2026-03-02 Standup'],
  ['a finished inbox task', [], [waiting('Standup', { completed: true })], 'Standup'],
  ['no appointment', [on(today, 'Standup', { imported: true })], [], undefined],
  ["nobody else's task", [on('2026-01-01', 'Standup', { assignedUserSyncIds: ['ben'] })], [], undefined],
])('means %s', (_, tasks, inbox, expected) => {
  expect(resolveTaskMatch('standUP', known(tasks, inbox)).resolvedTask?.id).toBe(expected)
})

it("means today's task, not the same that was done yesterday, unless that shall be opened again", () => {
  const [done, open] = [on('2026-03-10', 'Gym', { completed: true }), on(today, 'Gym')]
  // Both titles have three letters, so the half point for the wrong state decides: 3 for the open
  // task against 3.5 for the done one, and the reverse when a done one is wanted.
  expect(resolveTaskMatch('gym', known([done, open])).resolvedTask).toBe(open)
  expect(resolveTaskMatch('gym', known([open, done]), true).resolvedTask).toBe(done)
})

it('knows a title with a link as it is stored, and as the model was told of it', () => {
  const linked = on(today, '[Daily](https://a.example) standup')
  // The first text is found only in the title as displayed, the second only in the link as stored.
  for (const text of ['daily standup', 'a.example']) {
    expect(resolveTaskMatch(text, known([linked])).resolvedTask).toBe(linked)
  }
})

it('means nothing by no words', () => {
  // Every string includes the empty one, so without a guard this would match Standup.
  expect(resolveTaskMatch('', known([on(today, 'Standup')]))).toEqual({ resolvedTask: null, source: null })
})
