/*
 * Checks how recorded Dos and planned tasks together make up what a day shows, for days that are
 * over, today and days to come. Most cases go through one helper, which indexes the records by
 * date, works out the ended tasks if the day is today, and flattens the display to short strings.
 * The others call the functions directly, where titles, clipping or object identity matter.
 */
import { describe, expect, it } from 'vitest'
import type { Task } from '../tasks'
import { aDo } from './dos.fixture'
import {
  buildPastDoIndex,
  dayDisplayWithDos,
  doSessionsByTask,
  indexRuzaSlicesByDate,
  settleEnded,
  todayEndedTasks,
} from './pastDos'
import type { RuzaRecord } from './records'

const date = '2024-05-01'
/**
 * The plan runs from minute 540 to 600. The open task shares these times and differs only in its
 * id and in not being completed.
 */
const task: Task = { id: 'task', title: 'Write', date, startTime: '09:00', duration: 60, completed: true, color: 'red' }
const open = { ...task, id: 'open', completed: false }

interface Day {
  tasks?: Task[]
  dateStr?: string
  todayStr?: string
  /**
   * Has an effect only where dateStr equals todayStr.
   */
  nowMinute?: number
  isVisibleForUser?(task: object): boolean
}

/** What is drawn: tasks by their ids, Dos by their times. */
function shown(records: RuzaRecord[], day: Day = {}) {
  // By default the day is over, as today is eight days later.
  const { tasks = [task, open], dateStr = date, todayStr = '2024-05-09', nowMinute = 0 } = day
  const { isVisibleForUser = () => true } = day
  const index = buildPastDoIndex(indexRuzaSlicesByDate(records), { taskLookup: tasks, recurringTasks: [] })
  const input = { dateStr, dayTasks: tasks, index, isVisibleForUser }
  // Ended tasks are worked out for today alone. Any other day passes null.
  const todayEnded = dateStr === todayStr ? todayEndedTasks({ ...input, nowMinute }).ids : null
  return dayDisplayWithDos({ ...input, todayStr, todayEnded }).map(item =>
    item.ruzaDo ? `${item.title} ${item.startTime} ${item.duration}` : item.id,
  )
}

describe('a day that is over', () => {
  it('shows a completed task where it was done, and an open one where it was planned, too', () => {
    // The open task keeps its plan beside its own Do, while the completed one gives way to its
    // two. Dos come by their start, whatever the order of the records, and here after the planned
    // task, even the one of 08:00.
    const ofOpen = aDo('manual:3', '08:00–08:30', { taskId: 'open' })
    expect(shown([aDo('manual:1', '11:00–11:25'), aDo('manual:2', '10:00–10:20'), ofOpen])).toEqual([
      'open',
      'Write 08:00 30',
      'Write 10:00 20',
      'Write 11:00 25',
    ])
  })

  it('shows the rest of a ledger with odd entries', () => {
    // The cast lets in what the type forbids. Such an entry must neither throw nor keep the sound
    // Do from replacing the completed task.
    const odd = { date: null, endDate: {}, id: 'manual:0' } as unknown as RuzaRecord
    expect(shown([odd, aDo('manual:1', '10:00–10:20')])).toEqual(['open', 'Write 10:00 20'])
  })

  it('names work without a task as it was recorded', () => {
    // There is no task to look up, so the title can only come from the record.
    const [item] = dayDisplayWithDos({
      dateStr: date,
      todayStr: '2024-05-09',
      dayTasks: [],
      index: buildPastDoIndex(
        indexRuzaSlicesByDate([aDo('manual:1', '22:00–02:00', { taskId: null, endDate: '2024-05-02' })]),
        {
          taskLookup: [],
          recurringTasks: [],
        },
      ),
      isVisibleForUser: () => true,
    })
    // Of the four hours from 22:00 to 02:00, the 120 minutes before midnight fall on this day,
    // hence the clipped end.
    expect(item).toMatchObject({ title: 'Write', ruzaTaskId: null, duration: 120, ruzaClippedEnd: true })
  })

  it.each<[string, RuzaRecord]>([
    ['estimated', aDo('manual:1', '10:00–11:00', { timingBasis: 'planDuration' })],
    ['untimed', aDo('manual:1', null)],
    ['deleted', aDo('manual:1', '10:00–11:00', { deleted: true })],
  ])('keeps its plan where the Do is %s', (_, record) => {
    // None of these is drawn, and the completed task stays although a record names it.
    expect(shown([record])).toEqual(['task', 'open'])
  })

  it('shows a Do of weeks only on its first and on its last day', () => {
    // Without tasks, whatever is counted is a piece of the Do.
    const dayOf = (endDate: string) => (dateStr: string) =>
      shown([aDo('manual:1', '10:00–09:00', { endDate, taskId: null })], { tasks: [], dateStr, todayStr: '2024-07-01' })
    // An end 20 days after the start leaves the middle empty.
    expect(['2024-05-01', '2024-05-10', '2024-05-21'].map(dayOf('2024-05-21')).map(day => day.length)).toEqual([
      1, 0, 1,
    ])
    // An end 14 days after the start still fills the days between, so the limit lies somewhere
    // between the two.
    expect(dayOf('2024-05-15')('2024-05-10')).toHaveLength(1)
  })

  it('leaves out what others did', () => {
    // The completed task must come back when its Do is hidden, or the work would vanish from the
    // day.
    expect(shown([aDo('manual:1', '10:00–11:00')], { isVisibleForUser: () => false })).toEqual(['task', 'open'])
  })
})

describe('today', () => {
  it('lets a completed task give way once its planned end has passed', () => {
    const at = (nowMinute: number) => shown([aDo('manual:1', '09:00–09:30')], { todayStr: date, nowMinute })
    // Minute 599 is 09:59: the plan still stands, with the Do beside it. At 600 the end itself
    // counts as passed.
    expect(at(599)).toEqual(['task', 'open', 'Write 09:00 30'])
    expect(at(600)).toEqual(['open', 'Write 09:00 30'])
  })

  it('changes nothing on the days to come', () => {
    // Today is the day before, so even a recorded Do is not drawn.
    expect(shown([aDo('manual:1', '09:00–09:30')], { todayStr: '2024-04-30' })).toEqual(['task', 'open'])
  })

  it('keeps its ended tasks between clock ticks, and during a drag', () => {
    // Each call makes a new object and a new Set, so toBe passes only if the known object itself
    // is returned.
    const ended = (key: string) => ({ dateStr: date, ids: new Set([key]), key })
    const known = ended('a')
    expect(settleEnded(known, ended('a'), false)).toBe(known)
    // The third argument holds back even a changed key; the next line takes it once that is false.
    expect(settleEnded(known, ended('b'), true)).toBe(known)
    expect(settleEnded(known, ended('b'), false).key).toBe('b')
  })
})

it('lists the sessions of each task by their start', () => {
  const records = [
    aDo('manual:1', '11:00–11:25'),
    aDo('manual:2', '23:30–00:30', { date: '2024-04-30', endDate: date }),
  ]
  const index = buildPastDoIndex(indexRuzaSlicesByDate(records), { taskLookup: [task], recurringTasks: [] })
  // The Do from 23:30 the evening before is cut to minutes 0 to 30 with a clipped start. It comes
  // first, though its record is second.
  const sessions = doSessionsByTask({ dateStr: date, index, isVisibleForUser: () => true }).get('task')
  expect(sessions).toEqual([
    { recordId: 'manual:2', startMinute: 0, endMinute: 30, progress: 'started', clippedStart: true, clippedEnd: false },
    {
      recordId: 'manual:1',
      startMinute: 660,
      endMinute: 685,
      progress: 'started',
      clippedStart: false,
      clippedEnd: false,
    },
  ])
})
