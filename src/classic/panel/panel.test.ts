/*
 * Checks the panel's rules and the figures of the goal rows on plain data, without rendering.
 * Rules that depend on the day or hour take it as an argument, so no clock is faked. The small
 * builders fill in what a rule reads and take the rest as `more`, so that a test names just the
 * fields it is about.
 */
import { describe, expect, it } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { Habit, TodayRoutine } from '../../routines'
import type { OverdueItem, Task } from '../../tasks'
import type { NowMarker } from '../../views'
import { goalRows, goalsDueOn } from './goalRows'
import {
  alarmTime,
  choosePagerPage,
  countTags,
  habitsOfDay,
  openRoutines,
  overdueRowActions,
  overdueRows,
  pageAfterSwipe,
  showsTomorrow,
} from './panelRules'

const today = '2025-06-10'
/**
 * A date and time without a zone is read as local time, which is also what `getHours` and `getDay`
 * in the rules go by.
 */
const at = (clock: string) => new Date(`${today}T${clock}`)
const task = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, date: today, ...more })

describe('overdue items', () => {
  const overdue = (more: Partial<OverdueItem>): OverdueItem => ({
    ...task('a', { date: '2025-06-09' }),
    _overdueType: 'scheduled',
    ...more,
  })

  it('leave out what has ended today', () => {
    const items = [
      overdue({ id: 'past' }),
      overdue({ id: 'today', date: today }),
      overdue({ _overdueType: 'deadline' }),
    ]
    // `today` goes because its date is not before today's. The deadline, with the builder's id
    // `a`, stays for its type, whatever its date.
    expect(overdueRows(items, at('20:00')).map(({ id }) => id)).toEqual(['past', 'a'])
  })

  it.each([
    ['a task', {}, ['open', 'postpone', 'toInbox']],
    ['a weekly task', { isRecurring: true, recurrenceType: 'weekly' }, ['open', 'postpone']],
    ['a daily task', { isRecurring: true, recurrenceType: 'daily' }, ['open']],
    ['a deadline', { _overdueType: 'deadline' as const }, ['clearDeadline']],
  ])('offer what helps with %s', (_, more, offered) => {
    // The names come out in the order in which `overdueRowActions` writes its properties, so the
    // lists in the table must follow that order.
    const actions = Object.entries(overdueRowActions(overdue(more)))
    expect(actions.flatMap(([name, isOffered]) => (isOffered ? name : []))).toEqual(offered)
  })
})

it('counts the tags of the dates on the screen', () => {
  const items = [
    task('Call #work #work'),
    task('Write #work'),
    task('Fair #work', { imported: true }),
    task('Swim #fun', { date: '2025-06-11' }),
  ]
  // The doubled tag counts once for its item, the imported fair not at all, and the swim is on
  // another day: 1 + 1 = 2, with no entry for `fun`.
  expect([...countTags(items, [at('12:00')])]).toEqual([['work', 2]])
})

it('looks ahead once the day is over', () => {
  const marker = { insideTask: false, insertAfterIndex: 0 } as NowMarker
  const agenda = [{ ...task('a'), _agendaType: 'scheduled' as const }]
  // With two items and the marker after index 0, 0 >= 1 fails, so only the hour can bring the
  // card: not yet at 18:59, but at 19:00 sharp.
  expect(showsTomorrow([...agenda, ...agenda], marker, at('18:59'))).toBe(false)
  expect(showsTomorrow([...agenda, ...agenda], marker, at('19:00'))).toBe(true)
  // A single item makes it 0 >= 0, so the day is over by noon, unless the marker is still inside
  // the task.
  expect(showsTomorrow(agenda, marker, at('12:00'))).toBe(true)
  expect(showsTomorrow(agenda, { ...marker, insideTask: true }, at('12:00'))).toBe(false)
  // The marker's index before any item is -1, and -1 >= 0 - 1 holds: an empty agenda counts as
  // over.
  expect(showsTomorrow([], { ...marker, insertAfterIndex: -1 }, at('12:00'))).toBe(true)
})

it.each([
  ['2025-06-11T07:30', '07:30'],
  ['2025-06-11T23:59:59', '23:59'],
  ['2025-06-12T00:00', null],
  ['2025-06-10T11:00', null],
])('tells of an alarm at %s: %s', (alarm, time) => {
  // Seen from noon on 10 June, 11:00 is past and the first minute of 12 June is beyond tomorrow.
  // Seconds are cut off, not rounded.
  expect(alarmTime(Date.parse(alarm), at('12:00'))).toBe(time)
})

it('lists the open routines, all-day ones first', () => {
  const routine = (id: string, more: Partial<TodayRoutine> = {}): TodayRoutine => ({
    id,
    name: id,
    bucket: 'everyday',
    startTime: id,
    ...more,
  })
  const routines = [routine('07:00'), routine('all day', { isAllDay: true }), routine('06:30'), routine('05:00')]
  // The all-day routine has a start time here too, yet sorts as an empty text and so comes first.
  // The one at 05:00 has a completion and drops out.
  expect(openRoutines(routines, { '05:00': today }).map(({ id }) => id)).toEqual(['all day', '06:30', '07:00'])
})

describe('the pager', () => {
  it.each([
    [0, true, true, { isPaged: true, page: 'habits' }],
    [1, true, true, { isPaged: true, page: 'goals' }],
    [1, true, false, { isPaged: false, page: 'habits' }],
    [0, false, true, { isPaged: false, page: 'goals' }],
    [0, false, false, { isPaged: false, page: null }],
  ])('at page %i, habits %s, goals %s', (zelvoPage, habits, goals, expected) => {
    // The stored page counts only while both are in use. At page 1 without goals, the habits show
    // all the same.
    expect(choosePagerPage(zelvoPage, { habits, goals })).toEqual(expected)
  })

  it('turns after more than 50 pixels', () => {
    // Exactly 50 either way is still no swipe. A negative distance leads to page 1, a positive one
    // to page 0.
    expect([-51, -50, 50, 51].map(pageAfterSwipe)).toEqual([1, null, null, 0])
  })

  it('shows the habits of the weekday', () => {
    const habit = (id: string, more: Partial<Habit> = {}) => ({ id, ...more }) as Habit
    const habits = [habit('daily'), habit('tuesdays', { scheduledDays: [2] }), habit('fridays', { scheduledDays: [5] })]
    // 10 June 2025 is a Tuesday, day 2 of `getDay`. A habit without `scheduledDays` belongs to
    // each day.
    expect(habitsOfDay(habits, at('12:00')).map(({ id }) => id)).toEqual(['daily', 'tuesdays'])
  })
})

describe('goals', () => {
  const goal = (id: string, targetDate?: string, more: Partial<Goal> = {}) =>
    ({ id, title: id, status: 'active', targetDate, ...more }) as Goal
  const project = (id: string, goalId: string, more: Partial<Project> = {}) =>
    ({ id, goalId, title: id, status: 'active', ...more }) as Project
  // Listed against their `sortOrder`, so that the order of the bars shows that they were sorted.
  const projects = [
    project('second', 'soon', { sortOrder: 20 }),
    project('first', 'soon', { sortOrder: 10 }),
    project('empty', 'soon'),
    project('old', 'soon', { status: 'archived' }),
  ]
  const tasks = [
    task('1', { projectId: 'first', duration: 90, completed: true }),
    task('2', { projectId: 'second', duration: 30 }),
    task('3', { projectId: 'second', duration: 30, archived: true }),
    task('4', { projectId: 'old', duration: 300 }),
  ]

  it('come in the order in which they are due', () => {
    // The clocks go back on 26 October: that day has 25 hours.
    const goals = [
      goal('some day'),
      goal('winter', '2025-11-01'),
      goal('soon', '2025-10-25'),
      goal('late', '2025-10-24'),
    ]
    // From 25 October to 1 November it must be 7 days, although that can be 169 hours. A goal
    // without a date has null days left and sorts last.
    const rows = goalRows({ goals, projects, tasks }, () => true, '2025-10-25')
    expect(rows.map(({ goal, daysLeft }) => [goal.id, daysLeft])).toEqual([
      ['late', -1],
      ['soon', 0],
      ['winter', 7],
      ['some day', null],
    ])
    // Progress goes by duration: 90 of 90 + 30 minutes are done, which is 75 percent, where
    // counting tasks would give 50. The archived task and the archived project's 300 minutes are
    // left out, and the project without tasks gets no bar.
    expect(rows[1]).toMatchObject({
      progressPct: 75,
      projectBars: [
        { id: 'first', progress: 100 },
        { id: 'second', progress: 0 },
      ],
    })
    expect(goalRows({ goals, projects, tasks }, () => false, today)).toEqual([])
  })

  it('count what the user sees', () => {
    const bos = task('5', { projectId: 'second', duration: 30, completed: true, assignedUserSyncIds: ['bo'] })
    const lists = { goals: [goal('soon')], projects, tasks: [...tasks, bos] }
    const isVisible = ({ assignedUserSyncIds }: { assignedUserSyncIds?: string[] }) => !assignedUserSyncIds
    // If task 5 counted, 120 of 150 minutes would make 80 percent and the second bar would stand
    // at 50.
    expect(goalRows(lists, isVisible, today)).toMatchObject([{ progressPct: 75, projectBars: [{}, { progress: 0 }] }])
  })

  it('tell on their day what is done', () => {
    const goals = [goal('soon', today), goal('reached', today, { status: 'completed' }), goal('later', '2025-06-11')]
    // `reached` has the right date but is no longer active. Tasks 1 and 2 make the total; 3 is
    // archived, and 4 belongs to an archived project.
    expect(goalsDueOn(today, { goals, projects, tasks })).toEqual([
      { id: 'soon', title: 'soon', progressPct: 75, totalTasks: 2, completedTasks: 1 },
    ])
  })
})
