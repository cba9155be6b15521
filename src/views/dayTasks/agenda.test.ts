/*
 * Checks the agenda of today, the place of the present moment in it, and the preview of tomorrow.
 * The helper "at" builds the agenda for a clock time and passes the same input on to
 * findNowMarker, so both work from one moment. Dates and clock times are fixed, and the expected
 * numbers are minutes that can be worked out by hand from the items.
 */
import { describe, expect, it } from 'vitest'
import type { RecurringTask, Task } from '../../tasks'
import { buildTodayAgenda, computeTomorrowPreview, findNowMarker } from './agenda'

const isVisibleForUser = () => true
/**
 * Items without a projectId are outside projects here and can count for the inbox.
 */
const isInProject = ({ projectId }: Task) => projectId === 'boat'
const openSessions: Pick<Task, 'startTime' | 'duration'>[] = []
interface Lists {
  tasks: Task[]
  unscheduledTasks: Task[]
  openSessions?: typeof openSessions
}
const today = '2025-06-10'
const task = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, date: today, ...more })
const daily: RecurringTask = {
  id: 7,
  title: 'Swim',
  isAllDay: true,
  recurrence: { type: 'daily', startDate: '2025-06-09' },
}

describe('the agenda of a day', () => {
  // The order is deliberately not that of the clock: 11-12 stands first and has to come out last.
  const tasks = [
    task('11-12', { startTime: '11:00', duration: 60 }),
    task('all day', { isAllDay: true }),
    task('9:30-10:30', { startTime: '09:30', duration: 60 }),
    task('8-9 done', { startTime: '08:00', duration: 60, completed: true }),
    task('event', { startTime: '08:00', duration: 60, imported: true }),
    task('example', { startTime: '12:00', isExample: true }),
    task('tomorrow', { date: '2025-06-11' }),
  ]
  const unscheduledTasks = [task('due', { deadline: today }), task('bucket', { deadline: today, bucketId: 'b1' })]
  const at = (clock: string, lists: Lists = { tasks, unscheduledTasks }) => {
    // Without a zone the text is read as local time, so the tests give the same result in any time
    // zone.
    const now = new Date(`${today}T${clock}`)
    const input = { openSessions, ...lists, expandedRecurringTasks: [], isVisibleForUser, isInProject, now }
    const agenda = buildTodayAgenda(input)
    return { ids: agenda.map(({ id }) => id), marker: findNowMarker(agenda, input) }
  }

  it('drops what is over and done', () => {
    // At 10:00 the done task and the calendar event, both over at 9:00, are gone. At 8:30 both
    // still run, so both are listed. The example, tomorrow's task and the deadline in a bucket
    // appear at neither time.
    expect(at('10:00').ids).toEqual(['due', 'all day', '9:30-10:30', '11-12'])
    expect(at('08:30').ids).toEqual(['due', 'all day', '8-9 done', 'event', '9:30-10:30', '11-12'])
  })

  // At 10:00 the running item has index 2, so the line follows index 1, and the gap is 570 - 600 =
  // -30. At 10:45 the item that ended at 10:30 stays, being still undone, and 660 - 645 leaves 15.
  // At 12:30 nothing lies ahead: the line follows the last of four items, and the gap runs to
  // midnight, 1440 - 750 = 690.
  it.each([
    ['10:00', { insertAfterIndex: 1, insideTask: true, gapMinutes: -30, showNudge: false }],
    ['10:45', { insertAfterIndex: 2, insideTask: false, gapMinutes: 15, showNudge: false }],
    ['12:30', { insertAfterIndex: 3, insideTask: false, gapMinutes: 690, showNudge: true, inboxCount: 1 }],
  ])('places the present moment at %s', (clock, expected) => {
    expect(at(clock).marker).toMatchObject(expected)
  })

  it('has what lasts past midnight, with the time that is left of it', () => {
    const date = '2025-06-09'
    // The train runs 180 minutes from 23:00, of which 60 fall before midnight, so 120 are left
    // from 00:00. The other task ends exactly at midnight and leaves nothing for today. At 02:00
    // the train too is over, since an end equal to the present minute no longer counts as running.
    const train = task('train', { date, startTime: '23:00', duration: 180 })
    const lists = { tasks: [train, task('over', { date, startTime: '23:00', duration: 60 })], unscheduledTasks: [] }
    const input = { ...lists, expandedRecurringTasks: [], isVisibleForUser, now: new Date(`${today}T01:30`) }
    expect(buildTodayAgenda(input)).toMatchObject([{ id: 'train', date, startTime: '00:00', duration: 120 }])
    expect(at('01:30', lists).marker).toMatchObject({ insertAfterIndex: -1, insideTask: true })
    expect(at('02:00', lists).ids).toEqual([])
  })

  it('tells of the time until the next open item, and places the present moment by all', () => {
    const tasks = [
      task('done early', { startTime: '11:00', duration: 60, completed: true }),
      task('open', { startTime: '14:00', duration: 60 }),
    ]
    const unscheduledTasks = [task('sail', { projectId: 'boat' })]
    const nothingToSuggest = { inboxCount: 0, showNudge: false }
    // The open task starts at minute 840, so the gap is 840 - 630 = 210. That is long enough for a
    // nudge, but the one inbox task belongs to a project and is not counted.
    expect(at('10:30', { tasks, unscheduledTasks }).marker).toMatchObject({
      ...{ insertAfterIndex: -1, insideTask: false, gapMinutes: 210 },
      ...nothingToSuggest,
    })
    // The task done early still spans 11:30, so insideTask is true, while the gap skips it: 840 -
    // 690 = 150.
    expect(at('11:30', { tasks, unscheduledTasks }).marker).toMatchObject({
      ...{ insertAfterIndex: -1, insideTask: true, gapMinutes: 150 },
      ...nothingToSuggest,
    })
  })

  // The session covers minutes 660 to 705. At 11:44 the gap is 660 - 704 = -44; at 11:45 the
  // session is over and the task at 17:00 counts, 1020 - 705 = 315. insideTask stays false
  // throughout, because it looks at agenda items and not at sessions.
  it.each([
    ['10:00', { gapMinutes: 60, insideTask: false, insertAfterIndex: -1 }],
    ['11:00', { gapMinutes: 0, insideTask: false }],
    ['11:44', { gapMinutes: -44, insideTask: false }],
    ['11:45', { gapMinutes: 315, insideTask: false }],
  ])('has free time only outside the sessions of projects: at %s', (clock, expected) => {
    const tasks = [task('late', { startTime: '17:00', duration: 60 })]
    const openSessions = [{ startTime: '11:00', duration: 45 }]
    expect(at(clock, { tasks, unscheduledTasks: [], openSessions }).marker).toMatchObject(expected)
  })

  it('has a free evening on an empty day, and nothing to suggest for it', () => {
    const { marker } = at('20:00', { tasks: [], unscheduledTasks: [] })
    expect(marker).toMatchObject({ insertAfterIndex: -1, gapMinutes: 240, showNudge: false, nowTimeStr: '20:00' })
  })
})

it('looks ahead to tomorrow', () => {
  const date = '2025-06-11'
  const tasks = [
    task('early', { date, startTime: '09:00', duration: 45 }),
    task('event', { date, startTime: '10:00', imported: true }),
    task('done', { date, startTime: '07:00', completed: true }),
  ]
  const unscheduledTasks = [task('due', { deadline: date }), task('bucket', { deadline: date, bucketId: 'b1' })]
  const input = { isVisibleForUser, openSessions, now: new Date(`${today}T23:30`) }
  // Two tasks remain, "early" and the daily swim; the done one drops out, so the first start is
  // 09:00 and not 07:00. The event has no duration and adds 0 to the 45 minutes.
  expect(computeTomorrowPreview({ ...input, tasks, recurringTasks: [daily], unscheduledTasks }, 'en')).toEqual({
    dayLabel: 'Wednesday',
    taskCount: 2,
    eventCount: 1,
    deadlineCount: 1,
    firstStartTime: '09:00',
    committedMinutes: 45,
    isEmpty: false,
  })
  const done = { ...daily, completedDates: [date] }
  const nothing = computeTomorrowPreview({ ...input, tasks: [], recurringTasks: [done], unscheduledTasks: [] }, 'en')
  expect(nothing).toMatchObject({ isEmpty: true, firstStartTime: null })
  // A session alone makes the day not empty and fills its times, yet is not counted as a task.
  const session = { ...input, openSessions: [{ startTime: '11:00', duration: 60 }] }
  expect(
    computeTomorrowPreview({ ...session, tasks: [], recurringTasks: [], unscheduledTasks: [] }, 'en'),
  ).toMatchObject({ isEmpty: false, taskCount: 0, firstStartTime: '11:00', committedMinutes: 60 })

  // Else it is Ann's, and tomorrow it is Ben's turn.
  const shared = { ...daily, assignedUserSyncIds: ['ann'], exceptions: { [date]: { assignedUserSyncIds: ['ben'] } } }
  // Visibility has to be judged on tomorrow's occurrence, with its exception applied: judged on
  // the series, the swim would count for Ann.
  const countFor = (user: string) => {
    const isVisibleForUser = (item: { assignedUserSyncIds?: string[] }) =>
      item.assignedUserSyncIds?.includes(user) ?? true
    const lists = { tasks: [], recurringTasks: [shared], unscheduledTasks: [] }
    return computeTomorrowPreview({ ...input, ...lists, isVisibleForUser }, 'en').taskCount
  }
  expect([countFor('ann'), countFor('ben')]).toEqual([0, 1])
})
