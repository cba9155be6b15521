import { expect, it } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { Frame } from '../../lib/busyTime'
import type { Habit } from '../../routines'
import type { RecurringTask, Task } from '../../tasks'
import { lookAhead } from './weekAhead'
import { type ReviewLists, reviewWeek } from './weekReview'
import { weekStatistics } from './weekStatistics'

// A Wednesday; the week before it begins on Thursday.
const now = new Date('2026-03-11T12:00')
const task = (id: string, date: string, startTime: string, more: Partial<Task> = {}): Task => ({
  id,
  title: id,
  date: `2026-03-${date}`,
  startTime,
  duration: 60,
  ...more,
})
const done = { completed: true }
const stretch: RecurringTask = {
  id: 7,
  title: 'Stretch',
  startTime: '18:00',
  duration: 10,
  recurrence: { type: 'daily', startDate: '2026-03-09' },
  completedDates: ['2026-03-09', '2026-03-10'],
}
const nothing: ReviewLists = {
  tasks: [],
  unscheduledTasks: [],
  recurringTasks: [],
  isVisibleForUser: () => true,
  ownedBy: () => true,
  goalsProjectsEnabled: true,
  goals: [],
  projects: [],
  habitsEnabled: true,
  habits: [],
  habitLogs: {},
  gtdFrames: [],
  focusLog: {},
}

it('counts what can be counted on the timeline', () => {
  const week = reviewWeek(
    {
      ...nothing,
      tasks: [
        task('before', '04', '09:00', done),
        task('first', '05', '09:00', { ...done, focusMinutes: 25 }),
        task('missed', '08', '09:00'),
        task('event', '10', '09:00', { ...done, imported: true }),
        task('today', '11', '09:00', done),
        task('later today', '11', '16:00'),
        task('some time today', '11', '', { isAllDay: true, duration: 0 }),
      ],
      unscheduledTasks: [
        task('note', '', '', { ...done, completedAt: '2026-03-06T10:00:00+01:00', focusMinutes: 5, projectId: 'p' }),
      ],
      recurringTasks: [stretch],
    },
    now,
  )
  expect(week).toMatchObject({
    // Four tasks, and two days of the series: today's is still to come.
    scheduled: 6,
    completed: 4,
    percent: 67,
    spentMinutes: 140,
    plannedMinutes: 200,
    focusMinutes: 30,
    recurringCompleted: 2,
    recurringScheduled: 2,
    bestDay: { date: '2026-03-05', count: 1 },
    projectTasksDone: 1,
    streak: 3,
  })
  expect(week.incomplete.map(({ id }) => id)).toEqual(['missed', 'some time today'])
})

it.each([
  ['nothing', {}, 120],
  ['less than the tasks of another device', { '2026-03-11': 5 }, 120],
  ['also the focus on an open task', { '2026-03-05': 60, '2026-03-10': 90 }, 150],
  ['what lies outside the week', { '2026-03-04': 300, '2026-03-12': 300 }, 120],
])('counts the focus of a week whose log holds %s', (_, minutes, expected) => {
  const focusLog = Object.fromEntries(
    Object.entries(minutes).map(([date, totalMinutes]) => [date, { totalMinutes, sessions: 1 }]),
  )
  const tasks = [task('done', '10', '09:00', { ...done, focusMinutes: 120 }), task('open', '10', '10:00')]
  expect(reviewWeek({ ...nothing, tasks, focusLog }, now).focusMinutes).toBe(expected)
})

it('of two best days, takes the one that was counted first', () => {
  const tasks = [task('a', '10', '09:00', done), task('b', '06', '09:00', done)]
  expect(reviewWeek({ ...nothing, tasks }, now).bestDay?.date).toBe('2026-03-10')
  expect(reviewWeek(nothing, now)).toMatchObject({ scheduled: 0, percent: 0, bestDay: null, streak: 0 })
})

it('dates what was finished by the clock on the wall', () => {
  // In Berlin, this is the 5th already.
  const plan = { id: 'x', title: 'x', status: 'completed', updatedAt: '2026-03-04T23:30:00.000Z' }
  const lists = { ...nothing, goals: [plan as Goal], projects: [plan as Project] }
  expect(reviewWeek(lists, now)).toMatchObject({ goalsCompleted: 1, projectsCompleted: 1 })
  expect(reviewWeek({ ...lists, goalsProjectsEnabled: false }, now)).toMatchObject({ goalsCompleted: 0 })
})

it('shows habits by their days and frames by how full they were', () => {
  const habit = (id: string, type: Habit['type']): Habit => ({ id, name: id, icon: '', color: 'blue', type, target: 2 })
  const frame = (id: string, more: Partial<Frame>): Frame => ({
    id,
    label: id,
    start: '09:00',
    end: '10:00',
    days: [1],
    color: 'bg-indigo-200',
    enabled: true,
    ...more,
  })
  const week = reviewWeek(
    {
      ...nothing,
      tasks: [task('long', '09', '09:30', { duration: 78 }), task('outside', '09', '10:00')],
      habits: [habit('water', 'doMore'), habit('coffee', 'limit')],
      habitLogs: { '2026-03-10': { water: 2, coffee: 3 } },
      gtdFrames: [frame('monday', {}), frame('once', { singleDate: '2026-03-09' }), frame('off', { enabled: false })],
    },
    now,
  )
  expect(week.habits.map(({ hits }) => hits.filter(Boolean).length)).toEqual([1, 6])
  expect(week.frames).toEqual([{ id: 'monday', label: 'monday', capacity: 60, scheduled: 78, percent: 130 }])
})

it('looks ahead', () => {
  const goal = (id: string, targetDate: string) => ({ id, title: id, status: 'active', targetDate }) as Goal
  const project = (id: string, more = {}) => ({ id, title: id, status: 'active', ...more }) as Project
  const ofProject = (projectId: string, completedAt?: string) =>
    task(`${projectId} ${completedAt}`, '', '', { projectId, completedAt, completed: Boolean(completedAt) })
  const ahead = lookAhead(
    {
      ...nothing,
      tasks: [
        task('today', '11', '09:00'),
        task('report', '12', '09:00'),
        task('fair', '13', '09:00', { imported: true, duration: 120 }),
      ],
      recurringTasks: [stretch],
      goals: [
        goal('far', '2026-03-19'),
        goal('week', '2026-03-18'),
        goal('today', '2026-03-11'),
        goal('past', '2026-03-10'),
      ],
      projects: [
        project('of a goal', { goalId: 'week' }),
        project('slow', { goalId: 'deleted' }),
        project('still'),
        project('empty'),
      ],
      unscheduledTasks: [ofProject('of a goal'), ofProject('slow', '2026-03-01T09:00:00+01:00'), ofProject('still')],
    },
    now,
  )
  expect(ahead).toMatchObject({
    scheduled: 8,
    recurring: 7,
    plannedMinutes: 130,
    busiestDate: '2026-03-13',
    freeFrameMinutes: null,
    openDates: ['2026-03-14', '2026-03-15', '2026-03-16', '2026-03-17', '2026-03-18'],
  })
  expect(ahead.goals.map(({ goal, daysLeft, total }) => [goal.id, daysLeft, total])).toEqual([
    ['today', 0, 0],
    ['week', 7, 1],
  ])
  expect(ahead.projects.map(({ project, momentum }) => [project.id, momentum])).toEqual([
    ['slow', 'amber'],
    ['still', 'red'],
  ])
})

it('takes from the time frames only what is planned within them', () => {
  const [start, end, color] = ['09:00', '12:00', 'bg-indigo-200']
  const gtdFrames: Frame[] = [{ id: 'focus', label: 'Focus', start, end, days: [4, 5], color, enabled: true }]
  const tasks = [task('inside', '12', '09:00'), task('evening', '12', '18:00'), task('saturday', '14', '09:00')]
  expect(lookAhead({ ...nothing, gtdFrames, tasks, recurringTasks: [stretch] }, now).freeFrameMinutes).toBe(300)
})

it('tells a model also of tags, projects and what stands out next week, but of nobody else', () => {
  const project = { id: 'house', title: 'House', status: 'active', createdAt: '2026-01-01T10:00:00Z' } as Project
  const ofHouse = { projectId: 'house' }
  const hidden = { title: 'Secret #secret', assignedUserSyncIds: ['ann'] }
  const lists: ReviewLists = {
    ...nothing,
    isVisibleForUser: item => !('assignedUserSyncIds' in item),
    tasks: [
      task('Report #Work', '09', '09:00', done),
      task('Call #work #Work', '09', '10:00', ofHouse),
      task('a', '10', '09:00', hidden),
      task('Try #this', '10', '09:00', { isExample: true }),
      task('Talk', '13', '09:00', { priority: 3 }),
      task('Walk', '12', '09:00'),
      task('b', '12', '09:00', { ...hidden, priority: 3 }),
      task('Example', '12', '09:00', { isExample: true }),
      task('Fair', '14', '00:00', { imported: true, isAllDay: true }),
      task('Dentist', '12', '08:00', { imported: true }),
    ],
    unscheduledTasks: [
      { id: 'i', title: 'Idea' },
      { id: 'p', title: 'Roof', ...ofHouse },
      { id: 'h', ...hidden },
    ],
    projects: [project],
    goals: [{ id: 'g', title: 'Run', status: 'active', targetDate: '2026-03-08' } as Goal],
  }
  const statistics = weekStatistics(lists, reviewWeek(lists, now), now, 'en')
  expect(statistics).toMatchObject({
    dateRange: '2026-03-05 to 2026-03-11',
    bestDay: 'Mon',
    tagBreakdown: [
      { tag: 'Work', total: 2, completed: 1 },
      { tag: 'work', total: 1, completed: 0 },
    ],
    inboxCount: 1,
    projectTaskCount: 1,
    nextWeekTopTasks: [{ title: 'Talk', priority: 3 }, { title: 'Walk' }],
    nextWeekCalendarEvents: [
      { title: 'Dentist', date: '2026-03-12', time: '08:00' },
      { title: 'Fair', isAllDay: true },
    ],
    goalStats: [{ title: 'Run', progressPct: 0, daysToTarget: -3 }],
    projectStats: [{ title: 'House', weekTotal: 1, weekCompleted: 0, overallProgressPct: 0, stalled: true }],
  })
  expect(JSON.stringify(statistics)).not.toMatch(/secret|example/i)
})
