/*
 * Checks the plain functions behind the header with made-up tasks, columns and boxes, without
 * rendering anything.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { groupDayColumns } from './dayGroups'
import { findRunningTask } from './runningTask'
import { visibleCount } from './stripLayout'

it('finds what runs now: first what is planned, never what is done, over or only to be read', () => {
  const item = (id: string, fields: Partial<Task> = {}): Task => ({
    id,
    title: id,
    date: '2026-03-11',
    startTime: '09:00',
    duration: 60,
    ...fields,
  })
  // Whatever must be passed over stands before the report, so a missing check would return it
  // instead. The last two run at the same time, and the first wins.
  const items = [
    item('done', { completed: true }),
    item('whole day', { isAllDay: true }),
    item('feed event', { imported: true }),
    item('no length', { duration: 0 }),
    item('yesterday', { date: '2026-03-10' }),
    item('report'),
    item('occurrence'),
  ]
  const runningAt = (time: string) => findRunningTask(items, new Date(`2026-03-11T${time}:00`))?.id
  expect(['08:59', '09:00', '09:59', '10:00'].map(runningAt)).toEqual([undefined, 'report', 'report', undefined])
  // Counted from today's midnight, it starts at 1380 - 1440 = -60 and ends at 120: minute 119 is
  // inside, 120 is not.
  items.push(item('night train', { date: '2026-03-10', startTime: '23:00', duration: 180 }))
  expect(['01:59', '02:00'].map(runningAt)).toEqual(['night train', undefined])
})

it('sets one head over the columns of a date', () => {
  const column = (day: number, startHour: number) => ({
    date: new Date(2026, 2, day),
    dateStr: `2026-03-${day}`,
    startHour,
    endHour: startHour + 8,
  })
  // The two columns of the 12th become one group, with the start of the first and the end of the
  // last.
  const groups = groupDayColumns([column(11, 16), column(12, 0), column(12, 8)])
  expect(groups).toMatchObject([
    { dateStr: '2026-03-11', startHour: 16, endHour: 24, count: 1 },
    { dateStr: '2026-03-12', startHour: 0, endHour: 16, count: 2 },
  ])
})

it('shows two rows of a strip, and leaves a place for the button with the rest', () => {
  // The second row ends at 7 + 44 + 40 = 91, within the limit of 93; a third would end at 135.
  const inRows = (count: number, perRow: number) =>
    Array.from({ length: count }, (_, index) => ({ top: 7 + Math.floor(index / perRow) * 44, height: 40 }))
  const shown = [inRows(8, 4), inRows(9, 4), inRows(2, 1), inRows(3, 1), []].map(visibleCount)
  expect(shown).toEqual([8, 7, 2, 1, 0])
})
