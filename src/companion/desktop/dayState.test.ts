/*
 * Checks what the snapshot of a day tells the shell, and which task counts as in progress, on one
 * fixed day at 09:30. The tests share an input with a small set of tasks; `stateOf` lays a test's
 * changes over it, so each expectation follows from that set and the few fields named in the test.
 */
import { expect, it } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { Habit } from '../../routines'
import type { Task } from '../../tasks'
import type { AgendaItem } from '../../views'
import { buildDayStateSnapshot, type DayStateInput, findCurrentTask } from './dayState'

const today = '2025-06-10'
const task = (title: string, startTime: string, duration?: number, more: Partial<Task> = {}): Task => ({
  id: title,
  title,
  date: today,
  startTime,
  duration,
  ...more,
})
/**
 * Has just the fields of a project that these tests need, hence the casts where it is used.
 * Without a time the session is planned for a day but has no place in it.
 */
const session = (id: string, scheduledTime: string | undefined, scheduledDate = today) => ({
  id,
  title: id,
  status: 'active',
  hyperzelvo: { enabled: true, isRecurring: false, scheduledDate, scheduledTime },
})

/**
 * Six of these are today's. They aren't in order of time, so the sorted titles expected below are
 * the snapshot's own work.
 */
const tasks = [
  task('Report [[plan]]', '09:00', 60),
  task('Call', '11:00'),
  task('Fair', '08:00', 30, { imported: true }),
  task('Dinner', '19:00', 60, { imported: true }),
  task('Swim', '07:00', 30, { completed: true }),
  task('Birthday', '', undefined, { isAllDay: true, completed: true }),
  task('Tomorrow', '10:00', 30, { date: '2025-06-11' }),
]
const input: DayStateInput = {
  now: new Date(`${today}T09:30`),
  todayAgenda: tasks.slice(0, 2).map((item): AgendaItem => ({ ...item, _agendaType: 'scheduled' })),
  tasks,
  unscheduledTasks: [],
  expandedRecurringTasks: [task('Stretch', '', undefined, { date: '2025-06-11', isAllDay: true, isRecurring: true })],
  isVisibleForUser: () => true,
  use24HourClock: true,
  habitsEnabled: true,
  activeHabits: [],
  getTodayHabitCount: () => 0,
  todayRoutines: [],
  routineCompletions: {},
  goalsProjectsEnabled: true,
  goals: [],
  projects: [],
}
/**
 * A shallow overlay: a list named in `changes` replaces the shared one and isn't added to it.
 */
const stateOf = (changes: Partial<DayStateInput> = {}) => buildDayStateSnapshot({ ...input, ...changes })
const titles = (items: { title: string }[]) => items.map(({ title }) => title)

it('tells today from tomorrow, and events from tasks', () => {
  const { payload, badgeCount } = stateOf({ projects: [session('Garden', '10:30')] as unknown as Project[] })
  // Six tasks and the session make 7. Swim and Birthday are completed, and Fair counts as well: it
  // is an imported event that ended at 08:30. Dinner is also imported but still to come.
  expect(payload).toMatchObject({ v: 1, type: 'day:state', today: { total: 7, completed: 3, date: today } })
  // The all-day item comes first, the others follow by start time, and the link is cut from the
  // report's title.
  expect(titles(payload.scheduledTasks)).toEqual(['Birthday', 'Swim', 'Fair', 'Report', 'Garden', 'Call', 'Dinner'])
  expect([payload.tomorrow.total, titles(payload.tomorrow.tasks)]).toEqual([2, ['Stretch', 'Tomorrow']])
  // The report, the call and the session are still to be done.
  expect(badgeCount).toBe(3)
  // At 09:30 the report runs from 09:00 to 10:00. The session at 10:30 comes before the call at
  // 11:00.
  expect([payload.currentTask?.title, payload.nextTask?.title]).toEqual(['Report', 'Garden'])
  // The end is exclusive: at 10:00 sharp the report is over, and nothing else has begun.
  expect(stateOf({ now: new Date(`${today}T10:00`) }).payload.currentTask).toBeNull()
})

it('finds the task in progress with the note that it links to', () => {
  expect(findCurrentTask(input)).toMatchObject({ title: 'Report', note: 'plan', startTime: '09:00', duration: 60 })
  const garden = [session('Garden', '10:30')] as unknown as Project[]
  // The session began at 10:30 and names no length, yet still counts as in progress 15 minutes
  // later. With goals and projects switched off it doesn't count at all.
  const later = { ...input, projects: garden, now: new Date(`${today}T10:45`) }
  expect(findCurrentTask(later)).toMatchObject({ title: 'Garden', note: null, colorHex: '#4f46e5' })
  expect(findCurrentTask({ ...later, goalsProjectsEnabled: false })).toBeNull()
})

it('offers four sessions of today', () => {
  const projects = ['10:00', '09:00', '11:00', '12:00', '13:00'].map(time => session(time, time))
  const others = [session('missed', '09:00', '2025-06-09'), session('untimed', undefined)]
  const { scheduled } = stateOf({ projects: [...others, ...projects] as unknown as Project[] }).payload.hz
  // Sorted by time and cut after four, so 13:00 is dropped, as are yesterday's session and the one
  // without a time. At 09:30 only the one from 09:00 has begun and can be entered.
  expect(scheduled.map(({ projectId, reachable }) => [projectId, reachable])).toEqual([
    ['09:00', true],
    ['10:00', false],
    ['11:00', false],
    ['12:00', false],
  ])
})

// The target is 2. A `doMore` habit is complete on reaching it. A `limit` habit is complete in
// neither row: its ring is still green at 2 and turns red at 3, so the target itself is within the
// limit.
it.each([
  ['indigo', 'doMore', 0, '#3b82f6', '#d1d5db', false],
  ['green', 'doMore', 2, '#22c55e', '#22c55e', true],
  ['red', 'limit', 2, '#ef4444', '#22c55e', false],
  ['green', 'limit', 3, '#22c55e', '#ef4444', false],
])('shows a %s habit of type %s with a count of %i', (color, type, count, colorHex, ringColorHex, complete) => {
  const habit = { id: 'h', name: 'Water', color, type, target: 2 } as Habit
  const { habits } = stateOf({ activeHabits: [habit], getTodayHabitCount: () => count }).payload
  expect(habits).toMatchObject([{ colorHex, ringColorHex, complete, count, unit: '' }])
})

it('tells of goals, projects and the next routine', () => {
  const goal = { id: 'g', title: 'Fit', status: 'active', targetDate: '2025-06-20' } as Goal
  const project = (id: string, more = {}) => ({ id, title: id, status: 'active', ...more }) as Project
  const projects = [project('alone'), project('done', { goalId: 'g' }), project('open', { goalId: 'g' })]
  const ofProjects = [
    task('a', '', 30, { projectId: 'done', completed: true }),
    task('b', '', 30, { projectId: 'open' }),
  ]
  const routine = (id: string, isAllDay = false) => ({
    id,
    name: id,
    bucket: 'everyday' as const,
    startTime: id,
    isAllDay,
  })
  const { payload } = stateOf({
    goals: [goal, { ...goal, id: 'old', status: 'archived' }],
    projects,
    unscheduledTasks: ofProjects,
    todayRoutines: [routine('09:00'), routine('05:00', true), routine('07:00'), routine('06:00')],
    routineCompletions: { '06:00': today },
  })
  // One of the goal's two tasks is done, which gives 50, and from the 10th to the 20th there are
  // 10 days. The archived goal is left out.
  expect(payload.goals).toEqual([{ id: 'g', title: 'Fit', progress: 50, colorHex: '#3b82f6', daysLeft: 10 }])
  expect(
    payload.projects.map(({ id, progress, goalTitle, tasksTotal }) => [id, progress, goalTitle, tasksTotal]),
  ).toEqual([
    ['open', 0, 'Fit', 1],
    ['done', 100, 'Fit', 1],
    ['alone', 0, null, 0],
  ])
  // 05:00 is passed over as an all-day routine and 06:00 as ticked today. 07:00 is next although
  // it is already 09:30: a routine that was missed stays due.
  expect(payload.nextRoutine).toMatchObject({ id: '07:00', completed: false })
  expect(stateOf({ goals: [goal], goalsProjectsEnabled: false }).payload.goals).toEqual([])
})

it('names no goal that is for others alone', () => {
  const goal = { id: 'g', title: 'Surprise party', status: 'active', targetDate: '2025-06-20' } as Goal
  const project = { id: 'p', title: 'Garden', status: 'active', goalId: 'g' } as Project
  // Hides the goal by identity, so this works only while the snapshot asks about the very object
  // it was given. The project stays visible, but neither the title nor the days left of its goal
  // may show through it.
  const { payload } = stateOf({ goals: [goal], projects: [project], isVisibleForUser: item => item !== goal })
  expect(payload.projects).toMatchObject([{ title: 'Garden', goalTitle: null, goalDaysLeft: null }])
})
