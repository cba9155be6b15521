/*
 * Checks the pure logic behind the day list, without rendering anything. It follows the data in
 * the order the list uses it: items built from the day's parts, their place relative to now, the
 * rows and gaps made of them, and finally what a drop changes. Small builders make the inputs, and
 * clock texts are turned into minutes since midnight, so most expectations can be read as times.
 */
import { describe, expect, it } from 'vitest'
import type { FrameInstance } from '../../lib/busyTime'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import type { HyperZelvoSession, TodayRoutine } from '../../routines'
import type { Task, TaskLists } from '../../tasks'
import { dropFromInbox, dropOnList, findFreeDropMinute, type ListDrop, targetInGap, targetOnItem } from './listDrop'
import { buildAllDayItems, buildListItems, type ListItem, placeInTime, routineItem, taskItem } from './listItems'
import { buildListRows, gapHeightFor, type ListRow, spineColourAt, spineGradient } from './listRows'

const date = '2025-06-10'
/**
 * The start time doubles as id and title. Without a duration the item is expected to last 30
 * minutes, which several cases below rely on.
 */
const task = (startTime: string, duration?: number, more: Partial<Task> = {}): Task => ({
  id: startTime,
  title: startTime,
  date,
  startTime,
  duration,
  ...more,
})
/**
 * The id is the start time here too, so completions are keyed by texts like "07:00", and the list
 * item is known as "routine-07:00".
 */
const routine = (startTime: string, duration?: number, more: Partial<TodayRoutine> = {}): TodayRoutine => ({
  id: startTime,
  name: startTime,
  bucket: 'everyday',
  startTime,
  duration,
  ...more,
})
/**
 * The cast allows a frame with just the fields that these tests need.
 */
const frame = (start: string, end: string) => ({ frameId: start, start, end }) as FrameInstance
const session = (scheduledTime?: string): HyperZelvoSession => ({
  project: { id: 'p', hyperzelvo: { enabled: true, scheduledTime, scheduledDuration: 45 } },
  date,
  isCompleted: false,
  isOverdue: false,
})

const nothing = { frames: [], tasks: [], routines: [], sessions: [] }
/**
 * Fills in the kinds that a case doesn't mention with empty lists.
 */
const list = (parts: Partial<Parameters<typeof buildListItems>[0]>) => buildListItems({ ...nothing, ...parts })
const minute = (clock: string) => timeToMinutes(clock)

describe('the items of a day', () => {
  // The parts are given out of order on purpose. The all-day task, the all-day routine and the
  // example task must not turn up among the timed items.
  const items = list({
    frames: [frame('09:00', '12:00')],
    tasks: [
      task('11:00', 30),
      task('09:00', 60, { imported: true }),
      task('', 30, { isAllDay: true }),
      task('10:00', 30, { isExample: true }),
    ],
    routines: [routine('07:00'), routine('all day', 30, { isAllDay: true })],
    sessions: [session('9:00')],
  })

  // Three things start at 09:00, and the order expected is frame, event, session. The session's
  // "9:00" without a leading zero has to be read as the same minute.
  it('stand by their start, equal starts by their kind', () => {
    expect(items.map(({ _kind, startMin, endMin }) => [_kind, minutesToTime(startMin), endMin - startMin])).toEqual([
      ['routine', '07:00', 30],
      ['frame', '09:00', 180],
      ['calendar-event', '09:00', 60],
      ['hz-session', '09:00', 45],
      ['task', '11:00', 30],
    ])
    // All-day items have no start to go by, so they stand in the order of their kinds.
    const allDay = buildAllDayItems({
      tasks: [task('', 30, { isAllDay: true })],
      deadlineTasks: [{ id: 'due', title: 'due' }],
      routines: [routine('a', 5, { isAllDay: true })],
    })
    expect(allDay.map(({ _kind }) => _kind)).toEqual(['task', 'deadline', 'routine'])
  })

  // At 09:30 the routine, which ended at 07:30, is over. Frame, event and session are all running,
  // yet the current item is the event: a frame doesn't count, and the event stands before the
  // session.
  it('are past, running or to come', () => {
    const at = (clock: string | null, more = {}) => {
      const now = clock ? minute(clock) : null
      return placeInTime(items, { now, showsEarlier: false, routineCompletions: {}, ...more })
    }
    expect(at('09:30')).toMatchObject({ pastCount: 1, current: { _kind: 'calendar-event' }, next: { _kind: 'task' } })
    expect(at('09:30').visible).toHaveLength(4)
    expect(at('09:30', { showsEarlier: true }).visible).toHaveLength(5)
    // Holding the finished routine brings the count from 4 back to 5, so that its row doesn't
    // vanish under the finger.
    expect(at('09:30', { liftedId: 'routine-07:00' }).visible).toHaveLength(5)
    // The routine at 07:00 is ticked already and the frame at 09:00 is passed over, so the event
    // is what comes next.
    expect(at('06:00', { routineCompletions: { '07:00': date } }).next?._kind).toBe('calendar-event')
    // Without a now, as on another day, nothing is past, current or next.
    expect(at(null)).toMatchObject({ pastCount: 0, current: undefined, next: undefined })
  })
})

describe('the rows of the list', () => {
  // Turns each row into a short text, so that a whole list can be compared at a glance.
  const describeRow = (row: ListRow) => {
    if (row.type === 'gap') return `gap ${minutesToTime(row.fromMin)}-${minutesToTime(row.toMin)}`
    if (row.type === 'overlap') return `overlap ${row.overlapMin}`
    return row.type === 'item' ? `${row.item._kind} ${minutesToTime(row.startMin)}` : `${row.items.length} routines`
  }
  const rows = (items: ListItem[], clock: string | null = null, options = {}) => {
    const now = clock ? minute(clock) : null
    return buildListRows(items, { now, showsEarlier: false, endOfDay: null, ...options }).map(describeRow)
  }

  // A day ends with a gap of 30 minutes unless an end of day stretches it. In the collision the
  // first task ends at 09:30 and the second begins at 09:03, which makes 27. The four minutes from
  // 10:00 get no gap. The two routines at 07:00 share a row that lasts as long as the longer one,
  // until 08:00, so the one at 07:30 overlaps it by 30.
  it.each([
    ['an empty day', {}, ['gap 00:00-00:30']],
    [
      'a collision',
      { tasks: [task('09:00', 30), task('09:03')] },
      ['task 09:00', 'overlap 27', 'task 09:03', 'gap 09:33-10:03'],
    ],
    [
      'four minutes of free time',
      { tasks: [task('09:00', 60), task('10:04', 60)] },
      ['task 09:00', 'task 10:04', 'gap 11:04-11:34'],
    ],
    [
      'a frame, which takes no time',
      { frames: [frame('09:00', '12:00')], tasks: [task('09:30', 30)] },
      ['frame 09:00', 'gap 09:00-09:30', 'task 09:30', 'gap 10:00-10:30'],
    ],
    [
      'routines that begin together',
      { routines: [routine('07:00', 10), routine('07:00', 60), routine('07:30')] },
      ['2 routines', 'overlap 30', '1 routines', 'gap 08:00-08:30'],
    ],
  ])('of %s', (_, parts, expected) => {
    expect(rows(list(parts))).toEqual(expected)
  })

  // The last gap reaches half an hour beyond the end of the day, but not past 24:00, and 00:00 is
  // read as that midnight. An end that is already behind the last item, 18:00 against 19:00,
  // leaves the usual 30 minutes.
  it.each([
    ['22:00', '14:00', 'gap 14:00-22:30'],
    ['00:00', '14:00', 'gap 14:00-24:00'],
    ['18:00', '19:00', 'gap 19:00-19:30'],
  ])('go on to the end of the day at %s', (endOfDay, lastEnd, expected) => {
    // 480 is 08:00, so the duration makes the task end exactly at lastEnd: for 14:00 it is 840 -
    // 480 = 360.
    const items = list({ tasks: [task('08:00', minute(lastEnd) - 480)] })
    expect(rows(items, null, { endOfDay }).at(-1)).toBe(expected)
  })

  it('offer no time that is over', () => {
    // Under a frame that began this morning, with the earlier items hidden.
    const frames = [frame('08:00', '18:00')]
    // The frame began at 08:00, but the free time below it is counted from now, 14:00.
    expect(rows(list({ frames, tasks: [task('15:00', 30)] }), '14:00')).toEqual([
      'frame 08:00',
      'gap 14:00-15:00',
      'task 15:00',
      'gap 15:30-16:00',
    ])
    // From 14:00 to 14:04 is too short for a gap, just as it is between two tasks.
    expect(rows(list({ frames, tasks: [task('14:04', 30)] }), '14:00')).toEqual([
      'frame 08:00',
      'task 14:04',
      'gap 14:34-15:04',
    ])
    expect(rows(list({ frames }), '14:00', { endOfDay: '22:00' })).toEqual(['frame 08:00', 'gap 14:00-22:30'])
    const morning = list({ tasks: [task('08:00', 30), task('10:00', 30)] })
    // With the earlier items shown, the gap between two of them stays. The free time after the
    // last one, which ended at 10:30, is cut to begin at now.
    expect(rows(morning, '14:00', { showsEarlier: true })).toEqual([
      'task 08:00',
      'gap 08:30-10:00',
      'task 10:00',
      'gap 14:00-14:30',
    ])
  })

  it('grow with the free time, along a line that takes the colours of the day', () => {
    // The pairs lie on both sides of the steps at 15, 60 and 240 minutes: the height jumps from 12
    // to 20, from 32 to 48 and from 64 to 80.
    expect([14, 15, 59, 60, 239, 240].map(gapHeightFor)).toEqual([12, 20, 32, 48, 64, 80])
    // The colour is flat until 360 and from 1080 on, and mixed in between. 540 is halfway from 360
    // to 720, so its red is (254 + 34) / 2 = 144, its green (139 + 197) / 2 = 168 and its blue 94
    // / 2 = 47.
    expect([0, 360, 540, 720, 1080, 1440].map(spineColourAt)).toEqual([
      'rgb(254,139,0)',
      'rgb(254,139,0)',
      'rgb(144,168,47)',
      'rgb(34,197,94)',
      'rgb(59,130,246)',
      'rgb(59,130,246)',
    ])
    // An empty day at noon is one gap from 12:00 to 18:30, so the line starts with the colour of
    // 720 and ends with the flat one after 1080.
    const dayRows = buildListRows([], { now: 720, showsEarlier: false, endOfDay: '18:00' })
    expect(spineGradient(dayRows, 720)).toMatch(/^linear-gradient\(rgb\(34,197,94\).*, rgb\(59,130,246\)\)$/)
  })
})

describe('a drop', () => {
  // One taken span, in the form that the search for a free minute expects.
  const busy = (start: string, end: string) => [{ startMin: minute(start), endMin: minute(end) }]

  // 10:25 rounds to 10:30. If that is taken for half an hour, 10:00 and 11:00 are equally near and
  // the later one wins. 23:58 would round to midnight, which is tomorrow, so it falls back to
  // 23:45, even on a day with no room at all.
  it.each([
    ['the nearest quarter hour', '10:25', 30, [], '10:30'],
    ['the later of two free ones', '10:30', 30, busy('10:30', '11:00'), '11:00'],
    ['an earlier one, to end today', '23:30', 60, [], '23:15'],
    ['a start that belongs to today', '23:58', 15, [], '23:45'],
    ['a start today, though everything is taken', '23:58', 15, busy('00:00', '24:00'), '23:45'],
  ])('finds %s', (_, wanted, duration, routines, expected) => {
    expect(minutesToTime(findFreeDropMinute(minute(wanted), duration, routines))).toBe(expected)
  })

  // Three quarters of the way down a gap of 120 minutes is 90 minutes after 09:00, so 10:30. A day
  // full of routines blocks a task there but lets another routine through.
  it('is kept out by routines, but not a routine', () => {
    const gap = { fromMin: minute('09:00'), toMin: minute('11:00') }
    const allDay = busy('00:00', '24:00')
    expect(targetInGap(gap, 0.75, taskItem(task('07:00', 30)), [])).toEqual({
      minute: minute('10:30'),
      isBlocked: false,
    })
    expect(targetInGap(gap, 0.75, taskItem(task('07:00', 30)), allDay).isBlocked).toBe(true)
    expect(targetInGap(gap, 0.75, routineItem(routine('07:00', 30)), allDay).isBlocked).toBe(false)
    // The bottom of this gap is 24:30, so the start is held back to the last quarter of today.
    const evening = { fromMin: minute('23:00'), toMin: minute('24:30') }
    expect(targetInGap(evening, 1, routineItem(routine('07:00', 30)), []).minute).toBe(minute('23:45'))
    // On an item the minute is kept as given, and just the check against the routines remains.
    expect(targetOnItem(600, taskItem(task('07:00', 30)), allDay)).toEqual({ minute: 600, isBlocked: true })
  })

  const series = {
    id: 's',
    title: 'Series',
    startTime: '08:00',
    duration: 20,
    recurrence: { type: 'daily' as const, startDate: date },
  }
  // Two tasks on purpose: toMatchObject wants arrays of equal length, so a {} in the expectations
  // stands for the other task, whatever it holds.
  const lists: TaskLists = {
    tasks: [task('09:00', 30), task('all day', 30, { isAllDay: true, startTime: '00:00' })],
    unscheduledTasks: [{ id: 'inbox', title: 'inbox', priority: 2 }],
    recycleBin: [],
    recurringTasks: [series],
  }
  const todayRoutines = [routine('07:00', 30)]
  // newId is fixed, so that ids handed out by a drop can be compared. The result holds what has
  // changed, or null when nothing has.
  const drop = (item: ListItem, target: ListDrop['target']) =>
    dropOnList({ item, target, date, lists, todayRoutines, now: new Date(), newId: () => 'new' })
  const [timed, allDay] = lists.tasks.map(taskItem) as [ListItem, ListItem]
  // One day of the series, with an id made of the series id and the date; the drop has to find its
  // way back to the series from it.
  const occurrence = taskItem({ ...series, id: `recurring-s-${date}`, date, isRecurring: true } as unknown as Task)
  const [focus] = list({ sessions: [session('09:00')] }) as [ListItem]

  // A repeating item changes for this date alone. The series keeps its 08:00 and gets an
  // exception, and the project keeps its 09:00 and gets an override.
  it('changes the start of what is carried', () => {
    expect(drop(timed, 600)).toMatchObject({ lists: { tasks: [{ startTime: '10:00', transitionId: 'new' }, {}] } })
    expect(drop(allDay, 600)).toMatchObject({ lists: { tasks: [{}, { startTime: '10:00', isAllDay: false }] } })
    const exceptions = { [date]: { startTime: '10:00', isAllDay: false, duration: 20 } }
    expect(drop(occurrence, 600)).toEqual({ lists: { recurringTasks: [{ ...series, exceptions }] } })
    expect(drop(routineItem(routine('07:00', 30)), 600)).toMatchObject({ todayRoutines: [{ startTime: '10:00' }] })
    expect(drop(focus, 600)).toMatchObject({
      projectId: 'p',
      hyperzelvo: { scheduledTime: '09:00', scheduledTimeOverrides: { [date]: '10:00' } },
    })
  })

  // A task keeps 00:00 as its start when it becomes all-day, whereas a routine gets null.
  it('makes tasks and routines last all day', () => {
    expect(drop(timed, 'all-day')).toMatchObject({ lists: { tasks: [{ isAllDay: true, startTime: '00:00' }, {}] } })
    expect(drop(routineItem(routine('07:00', 30)), 'all-day')).toMatchObject({
      todayRoutines: [{ isAllDay: true, startTime: null }],
    })
    // The first already lasts all day, and a session can't, so both drops give null.
    expect([drop(allDay, 'all-day'), drop(focus, 'all-day')]).toEqual([null, null])
  })

  it('changes nothing where the item already is', () => {
    // 540 is 09:00, 480 is 08:00 and 420 is 07:00, the starts that these items have already.
    const places = [drop(timed, 540), drop(occurrence, 480), drop(routineItem(routine('07:00')), 420), drop(focus, 540)]
    expect(places).toEqual([null, null, null, null])
  })

  it('plans a deadline of the strip, which takes none', () => {
    // A deadline comes from the unscheduled tasks. Dropped at a time, it leaves them and joins the
    // planned tasks at the end; dropped back on the strip, it stays a deadline.
    const [due] = buildAllDayItems({ tasks: [], deadlineTasks: lists.unscheduledTasks, routines: [] }) as [ListItem]
    expect(drop(due, 600)).toMatchObject({
      lists: { unscheduledTasks: [], tasks: [{}, {}, { startTime: '10:00', date }] },
    })
    expect(drop(due, 'all-day')).toBeNull()
  })

  it('takes a task out of the inbox', () => {
    const at = { target: 600, date, lists, now: new Date(), newId: () => 'new' }
    const [inbox] = lists.unscheduledTasks as [Task]
    // The inbox task has neither duration nor colour, so the drop supplies 30 minutes and a
    // default colour.
    expect(dropFromInbox(inbox, at)).toMatchObject({
      lists: {
        unscheduledTasks: [],
        tasks: [{}, {}, { id: 'inbox', startTime: '10:00', duration: 30, color: 'bg-blue-500' }],
      },
    })
    // A task that is no longer in the inbox when it is dropped must not be planned.
    expect(dropFromInbox({ ...inbox, id: 'gone' }, at)).toBeNull()
  })
})
