/*
 * Checks the seven-week window and its single days against lists made by hand. The helpers build
 * tasks, routines and one fixed day, so each case states just what matters to it. The cases cover
 * the first date of the grid, bars that pass midnight, the order of an agenda and its length
 * limit.
 */
import { expect, it } from 'vitest'
import type { RoutineItem } from '../../lib/routineItems'
import type { Task } from '../../tasks'
import { buildMonthWindow, buildMonthWindowDay } from './monthWindow'

const nothing = { tasks: [], routines: [] }
const task = (title: string, startTime: string | null, duration?: number, more: Partial<Task> = {}): Task => ({
  id: title,
  title,
  startTime,
  duration,
  ...more,
})
const routine = (name: string, startTime: string | null, duration = 10): RoutineItem => ({
  id: name,
  name,
  startTime,
  duration,
  isAllDay: !startTime,
  completed: true,
})
/**
 * Puts `previous` into the day before, which gives no entries of its own and matters for what runs
 * past midnight.
 */
const day = (tasks: Task[], previous: Task[] = [], deadlines: Task[] = [], routines: RoutineItem[] = []) =>
  buildMonthWindowDay('2025-06-10', { tasks, deadlines, routines }, { ...nothing, tasks: previous })

it.each([
  ['Sunday', 0, '2025-06-08'],
  ['Monday', 1, '2025-06-09'],
  ['Wednesday', 3, '2025-06-11'],
])('begins seven weeks on a %s, and asks for each date once', (_, weekStartDay, from) => {
  // 49 days are shown, but 50 dates are asked for: the day before the grid is read too, for its
  // spill.
  const asked: string[] = []
  const monthWindow = buildMonthWindow({
    today: new Date('2025-06-11T12:00'),
    weekStartDay,
    tasksForDate: date => {
      asked.push(date)
      // 23:00 is minute 1380, so 120 minutes split into 60 on the first day and 60 from minute 0
      // of the next.
      return date === from ? [task('Night', '23:00', 120)] : []
    },
    deadlinesForDate: () => [],
    routinesForDate: () => [],
  })
  expect(monthWindow).toMatchObject({ from, weekStart: weekStartDay })
  expect([monthWindow.days.length, asked.length, new Set(asked).size]).toEqual([49, 50, 50])
  expect(monthWindow.days.slice(0, 3).map(({ bars }) => bars)).toEqual([
    [{ s: 1380, d: 60, c: '#3b82f6' }],
    [{ s: 0, d: 60, c: '#3b82f6' }],
    [],
  ])
})

it('draws no more than a day of what lasts for two', () => {
  // Minute 1320 plus 2880 ends at 4200: 120 minutes fit the first day, and the remaining 2760 are
  // cut to 1440.
  const long = task('Sail', '22:00', 48 * 60)
  expect([day([long]).bars, day([], [long]).bars].map(([bar]) => [bar?.s, bar?.d])).toEqual([
    [1320, 120],
    [0, 1440],
  ])
})

it('lists a day: all-day tasks, deadlines, then what has a time', () => {
  const tasks = [
    task('Lunch #food', '12:00', 30, { completed: true }),
    task('Call', '09:00'),
    task('Trip', null, undefined, { isAllDay: true }),
    task('Done', null, undefined, { isAllDay: true, completed: true }),
    task('Example', '08:00', 30, { isExample: true }),
  ]
  const deadlines = [task('Tax', null), task('Paid', null, undefined, { completed: true })]
  const { agenda, allDay, deadlines: colors, bars } = day(tasks, [], deadlines, [routine('Stretch', '09:00')])
  expect(agenda).toEqual([
    { t: 'Trip', c: '#3b82f6', k: 'a' },
    { t: 'Done', c: '#3b82f6', k: 'a', x: 1 },
    { t: 'Tax', c: '#3b82f6', k: 'l' },
    { t: 'Stretch', c: '#5eead4', k: 'r', s: 540, d: 10, x: 1 },
    { t: 'Call', c: '#3b82f6', s: 540, d: 0 },
    { t: 'Lunch', c: '#3b82f6', s: 720, d: 30, x: 1 },
  ])
  // The completed all-day task and the paid deadline lose their colours here, though the completed
  // task stays in the agenda.
  expect([allDay.length, colors.length, bars.length]).toEqual([1, 1, 2])
})

it('keeps twelve entries with short titles', () => {
  // Starts run from 8:00 to 22:00, so twelve of the fifteen entries stay and three are counted.
  const tasks = Array.from({ length: 15 }, (_, at) => task('x'.repeat(60), `${at + 8}:00`, 30))
  const { agenda, agendaMore } = day(tasks)
  expect([agenda.length, agendaMore, agenda[0]?.t]).toEqual([12, 3, `${'x'.repeat(47)}…`])
})
