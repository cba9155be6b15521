/*
 * Builds two days of planned tasks and of recorded Dos, and packs both as the JSON strings of a
 * local store. A task and its Dos are tied by title alone, which serves as the task's id and as
 * the Do's taskId, so both sides must spell it alike. Dos without a task are given a null taskId.
 */
import { addDays } from '../src/lib/civilDate'
import { aDo as anyDo } from '../src/ruza/dos.fixture'
import type { RuzaRecord } from '../src/ruza/records'

// Yesterday and this morning as they were planned, and as they were: for the day at which the tests begin.

export const [yesterday, today] = ['2026-03-10', '2026-03-11']

/**
 * Fields are spread last, so a caller can override anything, such as completed for a task left
 * open.
 */
export const task = (title: string, date: string, startTime: string, duration: number, color: string, fields = {}) => ({
  id: title,
  title,
  date,
  startTime,
  duration,
  color: `bg-${color}-500`,
  completed: true,
  ...fields,
})

const report = 'Write the quarterly report #work'
const tasks = [
  task('Morning run', yesterday, '07:00', 45, 'green'),
  task(report, yesterday, '09:00', 90, 'blue', {
    originalPlan: { date: '2026-03-09', startTime: '15:00', duration: 90 },
  }),
  task('Design review', yesterday, '11:00', 60, 'purple'),
  task('Tax return', yesterday, '16:00', 60, 'red', { completed: false }),
  task('Breakfast with Tom', today, '07:30', 45, 'yellow'),
  task('Sort the mail', today, '09:00', 60, 'teal'),
]

/** A timed Do; "23:40–00:20" ends on the next date. */
export function aDo(title: string, date: string, times: string, fields: Partial<RuzaRecord> = {}): RuzaRecord {
  // The separator is an en dash. With a plain hyphen endTime would stay empty, and the Do would
  // seem to end on the next date.
  const [startTime = '', endTime = ''] = times.split('–')
  const stamp = `${date}T${startTime}:00+01:00`
  // Zero-padded times compare rightly as text: "00:20" is not after "23:30", so that Do ends on
  // 2026-03-11. The start time in the id keeps two Dos of one task on one day apart.
  return anyDo(`manual:${title} ${date} ${startTime}`, times, {
    taskId: title,
    title,
    progress: 'mostly',
    date,
    endDate: endTime > startTime ? date : addDays(date, 1),
    createdAt: stamp,
    updatedAt: stamp,
    observedAt: stamp,
    ...fields,
  })
}

export const untimed = { timing: 'untimed', startTime: null, endDate: null, endTime: null } as const

const noTask = { taskId: null, progress: 'completed' } as const
const dos = [
  aDo('Morning run', yesterday, '07:10–07:50'),
  aDo(report, yesterday, '09:20–10:05', { progress: 'partial' }),
  aDo(report, yesterday, '13:30–14:20'),
  aDo('Tax return', yesterday, '16:10–16:40', { progress: 'started' }),
  aDo(
    'Helped the neighbours on the second floor to carry the old piano down the stairs',
    yesterday,
    '18:00–19:30',
    noTask,
  ),
  aDo('Wrote letters', yesterday, '23:30–00:20', noTask),
  aDo('Breakfast with Tom', today, '07:40–08:10'),
  aDo('Sort the mail', today, '09:05–09:20'),
]

/** The local store of somebody whose database has yet to take these Dos. */
export const storeWith = (tasks: object[], dos: object[]): Record<string, string> => ({
  'dar-adarave-tasks': JSON.stringify(tasks),
  'dar-adarave-ruza-enabled': 'true',
  records: JSON.stringify(dos),
  welcomeDismissed: 'true',
})

export const recordedDays = storeWith(tasks, dos)
