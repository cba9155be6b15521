// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { FrameInstance } from '../../lib/busyTime'
import type { Task } from '../../tasks'
import { type AgendaItem, setDragState } from '../../views'
import { buildDayProjection, type WidgetPlanner } from './dayProjection'
import { readStepsForDate } from './deviceFacts'
import { buildGoalsProjectsSummary } from './planSummary'
import { capWidgetSnapshot, compareWidgetFingerprint } from './snapshotText'
import { useWidgetSnapshotPush } from './useWidgetSnapshotPush'
import { buildWidgetSnapshot } from './widgetSnapshot'

const today = '2025-06-10'
const at = (clock: string) => new Date(`${today}T${clock}`)
/**
 * Stands in for translations: a duration key gives hours and minutes such as "1h30", and other
 * keys come back with their count in front, as in "1reminders.taskCount".
 */
const t = ((key: string, { hours = 0, minutes = 0, count = '' } = {}) =>
  key.startsWith('common.duration') ? `${hours}h${minutes}` : `${count}${key}`) as unknown as TFunction
const task = (title: string, startTime: string, duration = 0, more: Partial<Task> = {}): Task => ({
  id: title,
  title,
  date: today,
  startTime,
  duration,
  ...more,
})
/**
 * Marks each task as the agenda would, all-day or scheduled, and keeps the order given.
 */
const agendaOf = (tasks: Task[]) =>
  tasks.map((item): AgendaItem => ({ ...item, _agendaType: item.isAllDay ? 'allday' : 'scheduled' }))
const frame = (start: string, end: string) =>
  ({ frameId: start, date: today, label: 'Work', color: 'bg-blue-200', start, end, bufferMinutes: 0 }) as FrameInstance

/**
 * One task list serves both as today's agenda and for lookups by date. `changes` is spread last,
 * so a case can replace any field, but replacing `tasks` there would leave the agenda and the
 * lookup on the old list.
 */
function plannerWith(tasks: Task[], changes: Partial<WidgetPlanner> = {}): WidgetPlanner {
  return {
    t,
    language: 'en',
    use24HourClock: true,
    weekStartDay: 1,
    listEndOfDayTime: null,
    liveActivityEnabled: false,
    tasks,
    unscheduledTasks: [],
    isVisibleForUser: () => true,
    getTasksForDate: date => tasks.filter(item => item.date === date),
    getOverdueTasks: () => [],
    todayAgenda: agendaOf(tasks),
    zelvoAhead: {
      dayLabel: 'Wednesday',
      taskCount: 1,
      eventCount: 0,
      deadlineCount: 0,
      firstStartTime: null,
      committedMinutes: 0,
      isEmpty: false,
    },
    getFrameInstancesForDate: () => [],
    computeAvailableSlots: () => [],
    getDayWindow: () => null,
    goalsProjectsEnabled: true,
    goals: [],
    projects: [],
    habitsEnabled: false,
    activeHabits: [],
    getTodayHabitCount: () => 0,
    routinesEnabled: true,
    routinesDate: today,
    todayRoutines: [],
    routineCompletions: {},
    ...changes,
  }
}
const device = { steps: -1, place: null, dialAlarm: { on: true, fromMin: 1080 }, timezone: 'Europe/Berlin' }
/**
 * The coming days are left empty, so these cases look at today's part alone.
 */
const snapshotAt = (clock: string, planner: WidgetPlanner) =>
  buildWidgetSnapshot(planner, at(clock), device, { days: [], monthWindow: null })

describe('today’s snapshot', () => {
  // At 09:30 the report runs from 09:00 to 10:00. At 10:30 it is over, and the wait for the call
  // counts from now. At 11:00 the call, which has no length, starts and ends at once.
  it.each([
    ['09:30', 'Report', 'until', '10:00', '09:00', '10:00'],
    ['10:30', 'Call', 'at', '11:00', '10:30', '11:00'],
    ['11:00', 'Call', 'until', '11:00', '11:00', '11:00'],
  ])('counts at %s down to what is next', (clock, title, label, time, start, end) => {
    // The later task stands first in the list, so taking the first entry would fail at 09:30.
    const planner = plannerWith([task('Call', '11:00'), task('Report #work', '09:00', 60)])
    const { nextTask, daySummary } = snapshotAt(clock, planner)
    expect(nextTask?.title).toBe(title)
    expect(daySummary.upNext).toMatchObject({
      title,
      timeLabel: `strip.${label} ${time}`,
      countdownStartMs: at(start).getTime(),
      countdownEndMs: at(end).getTime(),
    })
  })

  // Without a length the call still counts during minute 660, as the table above shows at 11:00,
  // and is gone at 661.
  it('forgets a task without length after its minute', () => {
    expect(snapshotAt('11:01', plannerWith([task('Call', '11:00')])).nextTask).toBeNull()
  })

  it('cuts long notes, but not through a letter', () => {
    // The emoji takes the 300th and 301st code units. A cut after 300 would leave half of it, so
    // 299 letters are expected.
    const notes = `${'a'.repeat(299)}🌱 and more`
    expect(snapshotAt('10:00', plannerWith([task('Call', '11:00', 30, { notes })])).nextTask?.notes).toBe(
      'a'.repeat(299),
    )
  })

  it('tells of a focus session that begins with the next task', () => {
    const hyperzelvo = { enabled: true, isRecurring: false, scheduledDate: today, scheduledTime: '10:00' }
    const projects = [{ id: 'p', title: 'Garden', status: 'active', hyperzelvo }] as unknown as Project[]
    // Session and task both begin at minute 600, and a tie goes to the session.
    const planner = plannerWith([task('Report', '10:00', 60, { projectId: 'p' })], { projects })
    const { nextUpNext, hyperZelvo, daySummary } = snapshotAt('09:00', planner)
    // Title, count and an empty last part, joined with the separator, which therefore also ends
    // the text.
    const bodyPrefix = 'Garden · 1reminders.taskCount · '
    expect(nextUpNext).toEqual({ title: 'hyperZELVO', startTime: '10:00', duration: 60, energy: 'effort', bodyPrefix })
    expect(daySummary.upNext?.title).toBe(`${bodyPrefix}hyperZELVO`)
    expect(hyperZelvo).toMatchObject([{ id: 'p', taskCount: 1, isOverdue: false }])
    // With goals and projects turned off the list of sessions is empty, though the project still
    // has one.
    expect(snapshotAt('09:00', { ...planner, goalsProjectsEnabled: false }).hyperZelvo).toEqual([])
  })

  // `buildGoalsProjectsSummary` drops a project whose goal it cannot find, which would be true of
  // both here. A deleted goal therefore has to be told from a hidden one before the summary is
  // made.
  it('has a project alone when its goal was deleted, not when that is somebody else’s', () => {
    const plan = (id: string, goalId?: string) => ({ id, goalId, title: id, status: 'active' }) as const
    const goals = [{ ...plan('of Ann'), assignedUserSyncIds: ['ann'] }]
    const projects = [plan('orphan', 'deleted'), plan('hidden', 'of Ann')]
    // Whatever is assigned to anybody counts as hidden, which here is the goal alone and not its
    // project.
    const isVisibleForUser = ({ assignedUserSyncIds }: Partial<Goal>) => !assignedUserSyncIds
    const { allProjects } = snapshotAt('09:00', plannerWith([], { goals, projects, isVisibleForUser }))
    expect(allProjects.map(({ id, goalId }) => [id, goalId])).toEqual([['orphan', '']])
  })

  it('looks ahead in the evening, and once the day is over', () => {
    const planner = plannerWith([task('Late', '21:00', 60)])
    // Before 19:00 there is no look ahead, so the optional access gives `undefined`; from then on
    // the missing start time arrives as an empty text.
    const ahead = ['18:59', '19:00'].map(clock => snapshotAt(clock, planner).zelvoAhead?.firstStartTime)
    expect(ahead).toEqual([undefined, ''])
    // At noon the one task has been over since 08:00, so the look ahead comes without waiting for
    // the evening.
    expect(snapshotAt('12:00', plannerWith([task('Early', '07:00', 60)])).zelvoAhead).not.toBeNull()
  })

  it('keeps overdue items out of the frames of the day', () => {
    const missed = task('Missed', '09:00', 30)
    // The missed task is in the agenda and among the overdue ones, yet has to appear just once.
    // The task at 11:30 ends at 12:30, past the end of its frame, and is expected outside it.
    const planner = plannerWith([missed, task('Now', '10:00', 30), task('Noon', '11:30', 60)], {
      // The frame from 07:00 to 08:00 is over by 10:00 and is not expected among the sections.
      getFrameInstancesForDate: () => [frame('09:00', '12:00'), frame('07:00', '08:00')],
      getOverdueTasks: () => [
        { ...missed, _overdueType: 'scheduled' },
        { ...task('Tax', ''), _overdueType: 'deadline' },
      ],
    })
    const snapshot = snapshotAt('10:00', planner)
    expect(snapshot.sections).toMatchObject([
      { type: 'frame', name: 'Work', colorHex: '#3b82f6', availableMinutes: 0, tasks: [{ id: 'Now' }] },
      { type: 'unframed', tasks: [{ id: 'Noon' }] },
    ])
    // A task missed at a time of today and a missed deadline go to separate lists.
    expect(snapshot.overdueToday).toMatchObject([{ id: 'Missed', startTime: '09:00' }])
    expect(snapshot.overdue).toMatchObject([{ id: 'Tax', overdueType: 'deadline' }])
  })
})

// Covers one later day: completed tasks stay in its section, but the next task is the first one
// still open.
it('projects a day to come', () => {
  const date = '2025-06-12'
  const tasks = [
    task('Done', '08:00', 30, { date, completed: true }),
    task('Trip', '', 0, { date, isAllDay: true }),
    task('Report #work', '09:00', 60, { date, projectId: 'p', tags: ['a', 'b', 'c', 'd'] }),
    task('Night', '23:30', 60, { date: '2025-06-11' }),
  ]
  const goals = [{ id: 'g', title: 'Fit', status: 'active', targetDate: date }] as Goal[]
  const projects = [
    { id: 'p', goalId: 'g', title: 'Plan', status: 'active' },
    { id: 'old', goalId: 'g', title: 'Old', status: 'archived' },
  ] as Project[]
  // Both deadlines fall on the day, but the one in a bucket is not expected. The other belongs to
  // an archived project, so the goal counts just one task.
  const unscheduledTasks = [
    task('Tax', '', 0, { deadline: date, date: null, projectId: 'old' }),
    task('Idea', '', 0, { deadline: date, date: null, bucketId: 'b1' }),
  ]
  const day = buildDayProjection(date, plannerWith(tasks, { goals, projects, unscheduledTasks }), null)
  expect(day).toMatchObject({
    dateLabel: 'Thu, Jun 12',
    allDay: [{ id: 'Trip' }],
    deadlines: [{ id: 'Tax' }],
    sections: [{ type: 'unframed', tasks: [{ id: 'Done' }, { id: 'Report #work' }] }],
    goals: [{ id: 'g', totalTasks: 1, completedTasks: 0 }],
    nextTask: { title: 'Report', projectName: 'Plan', tags: ['a', 'b', 'c'] },
    upcomingTasks: [],
    sky: null,
  })
  // The night before starts at minute 1410 and lasts 60, which ends at 1470: 30 minutes are left
  // from midnight on.
  expect(day.dial.blocks[0]).toMatchObject({ id: 'Night', startMin: 0, durationMin: 30 })
})

it('sums up goals and projects', () => {
  const plan = (id: string, more = {}) => ({ id, title: id, status: 'active', ...more })
  const goals = [plan('g', { targetDate: '2025-06-20', color: 'bg-green-500' }), plan('gone', { status: 'archived' })]
  // Given out of order on purpose: one project has no sort order, and the completed one has the
  // lowest.
  const projects = [
    plan('unsorted', { goalId: 'g' }),
    plan('finished', { goalId: 'g', status: 'completed', sortOrder: 0 }),
    plan('sorted', { goalId: 'g', sortOrder: 10 }),
    plan('hidden', { goalId: 'gone' }),
    plan('alone', { color: 'bg-red-500' }),
  ]
  // These tasks have today's date unless a case gives another, the inbox ones too.
  const ofProject = (id: string, more = {}) => task(id, '', 30, { projectId: 'sorted', ...more })
  // Three scheduled tasks and seven from the inbox make ten, of which one is completed: 10
  // percent.
  const { allGoals, allProjects } = buildGoalsProjectsSummary(
    {
      goals: goals as Goal[],
      projects: projects as Project[],
      tasks: [ofProject('done', { completed: true }), ofProject('later', { date: '2025-06-12' }), ofProject('soon')],
      unscheduledTasks: ['i1', 'i2', 'i3', 'i4', 'i5', 'i6', 'i7'].map(id =>
        ofProject(id, { projectOrder: id === 'i7' ? 0 : undefined }),
      ),
    },
    today,
  )
  expect(allGoals).toMatchObject([{ id: 'g', daysUntilDue: 10, totalTasks: 10, completedTasks: 1, progressPct: 10 }])
  // The completed project comes last despite its order 0, and the one without an order follows the
  // one with 10.
  expect(allGoals[0]?.projects.map(({ id }) => id)).toEqual(['sorted', 'unsorted', 'finished'])
  // Projects keep the order given, unlike those within a goal. Without a colour of their own they
  // take the goal's, and the one under the archived goal is missing.
  expect(allProjects.map(({ id, colorHex, goalTitle }) => [id, colorHex, goalTitle])).toEqual([
    ['unsorted', '#22c55e', 'g'],
    ['finished', '#22c55e', 'g'],
    ['sorted', '#22c55e', 'g'],
    ['alone', '#ef4444', ''],
  ])
  expect(allProjects[2]).toMatchObject({ totalTasks: 10, progressPct: 10 })
  // Nine tasks are open and eight are shown, so `i6` falls away along with the completed one. `i7`
  // leads the inbox tasks through its order 0.
  expect(allProjects[2]?.tasks.map(({ id }) => id)).toEqual(['soon', 'later', 'i7', 'i1', 'i2', 'i3', 'i4', 'i5'])
})

describe('the text of a snapshot', () => {
  // Gives the console its own methods back, so that calls are not counted into the next row.
  afterEach(() => vi.restoreAllMocks())

  // The second row holds about 350,000 bytes, over the warning line but under the cap. The third
  // comes down from 450,000 to 150,000 without its weeks. The last still has 450,000 after that
  // and loses its days too.
  it.each([
    ['fits', 100, 100, [], 0, 0],
    ['is large', 200_000, 150_000, [], 1, 0],
    ['loses its weeks', 300_000, 150_000, ['monthWindow'], 0, 1],
    ['loses its days too', 300_000, 450_000, ['monthWindow', 'days'], 0, 2],
  ])('%s', (_, other, days, droppedFields, warnings, errors) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const error = vi.spyOn(console, 'error').mockImplementation(() => {})
    // `é` takes two bytes in UTF-8, so half as many letters give the bytes wanted. In the last row
    // 225,000 letters would pass a cap that counted characters.
    const snapshot = { tasks: [{ id: 7, count: 7 }], monthWindow: 'x'.repeat(other), days: 'é'.repeat(days / 2) }
    const { json, bytes, ...dropped } = capWidgetSnapshot(snapshot)
    expect(dropped).toEqual({ dropped: droppedFields.length > 0, droppedFields })
    // A number under `id` becomes text, while the same number under another key stays a number.
    expect(json).toContain('{"id":"7","count":7}')
    expect(bytes).toBe(new TextEncoder().encode(json).length)
    expect([warn.mock.calls.length, error.mock.calls.length]).toEqual([warnings, errors])
  })

  // The time of building and the start of the countdown are ignored. The first entry of `days` is
  // tomorrow: a change there asks the widgets to reload, while a change in the second is just
  // pushed.
  it.each([
    ['the same', {}, { push: false, reload: false }],
    [
      'built later',
      { updatedAt: 2, daySummary: { upNext: { countdownStartMs: 2, countdownEndMs: 9 } } },
      { push: false },
    ],
    ['changed for a later day', { days: [1, 3] }, { push: true, reload: false }],
    ['changed for tomorrow', { days: [2, 2] }, { push: true, reload: true }],
  ])('is %s', (_, changes, expected) => {
    const snapshot = { updatedAt: 1, days: [1, 2], daySummary: { upNext: { countdownStartMs: 1, countdownEndMs: 9 } } }
    // The first comparison has no predecessor and serves to get the fingerprint of the unchanged
    // snapshot.
    const { fingerprint } = compareWidgetFingerprint(snapshot, null)
    expect(compareWidgetFingerprint({ ...snapshot, ...changes }, fingerprint)).toMatchObject(expected)
  })
})

// The steps count just when the stored date matches. A missing number, another date, broken JSON
// and an empty store all give -1, which stands for unknown.
it.each([
  ['{"date":"2025-06-10","steps":4200}', 4200],
  ['{"date":"2025-06-10"}', -1],
  ['{"date":"2025-06-09","steps":4200}', -1],
  ['broken', -1],
  [null, -1],
])('reads the steps of today from %s', (stored, steps) => {
  expect(readStepsForDate(stored, today)).toBe(steps)
})

describe('the push', () => {
  // The hook reads the clock itself when it pushes, so the time is held at ten minutes before the
  // report.
  beforeEach(() => vi.useFakeTimers({ now: at('09:50') }))
  afterEach(() => {
    // Unmounting makes the hook push once more, so it comes first, while the faked timers and the
    // phone's stub are still in place.
    cleanup()
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })

  function start({ isPhone = true, dataLoaded = true } = {}) {
    const updateWidgetSnapshot = vi.fn()
    // Without this stub the page has no phone to tell.
    if (isPhone) vi.stubGlobal('TolvaneNative', { updateWidgetSnapshot })
    const planner = plannerWith([task('Report', '10:00', 60)])
    const initialProps = { ...planner, dataLoaded, currentTime: at('09:50'), weather: null }
    const { rerender, unmount } = renderHook(useWidgetSnapshotPush, { initialProps })
    return {
      close: unmount,
      // Starts from the first props each time, so an earlier change does not last into the next
      // one.
      change: (changes: Partial<typeof initialProps>) => rerender({ ...initialProps, ...changes }),
      pushed() {
        // Lets the timer without delay run, and then returns every snapshot so far, not just the
        // latest.
        vi.advanceTimersByTime(0)
        return updateWidgetSnapshot.mock.calls.map(([text]) => JSON.parse(text))
      },
    }
  }

  it('tells the phone what has changed, and nothing twice', () => {
    const { pushed, change } = start()
    expect(pushed()).toMatchObject([{ date: today, reloadWidgets: true, nextTask: { id: 'Report' } }])
    expect([pushed()[0].days.length, pushed()[0].monthWindow.days.length]).toEqual([3, 49])
    // The prop moves on while the faked clock stands still. The effect runs again, but its
    // snapshot has the same fingerprint and is not sent.
    change({ currentTime: at('09:51') })
    expect(pushed()).toHaveLength(1)
    change({ liveActivityEnabled: true })
    expect(pushed()).toHaveLength(2)
  })

  it('looks again when the countdown has ended', () => {
    const { pushed } = start()
    // The countdown ends after ten minutes and the slack adds 2000 milliseconds, so one
    // millisecond is still lacking here.
    vi.advanceTimersByTime(10 * 60_000 + 1999)
    expect(pushed()).toHaveLength(1)
    vi.advanceTimersByTime(1)
    // The second snapshot comes just after 10:00, when the report itself is running.
    expect(pushed().map(({ daySummary }) => daySummary.upNext.inProgress)).toEqual([false, true])
  })

  it('waits until an edge has been pulled', () => {
    const { pushed, change } = start()
    expect(pushed()).toHaveLength(1)
    // A drag makes the hook inactive, so the change that follows has to wait.
    act(() => setDragState({ isResizing: true }))
    change({ liveActivityEnabled: true })
    expect(pushed()).toHaveLength(1)
    // The end of the drag starts the effect again, which now sends the change that was held back.
    act(() => setDragState({ isResizing: false }))
    expect(pushed()).toHaveLength(2)
  })

  it('leaves no plans on the phone when the planner goes, as with a sign-out', () => {
    const { pushed, close } = start()
    expect(JSON.stringify(pushed())).toContain('Report')
    close()
    // The farewell is sent during the unmount itself, not through a timer, and asks the widgets to
    // reload at once.
    expect(pushed()[1]).toMatchObject({ date: today, reloadWidgets: true, nextTask: null, sections: [] })
    // Searches the whole text, because the title could also remain in the seven weeks or the
    // coming days.
    expect(JSON.stringify(pushed()[1])).not.toContain('Report')
  })

  it('waits for the data, and for a phone', () => {
    // Has to come before the second start, which puts the phone's stub in place.
    expect(start({ isPhone: false }).pushed()).toEqual([])
    expect(start({ dataLoaded: false }).pushed()).toEqual([])
  })
})

it('names no project that is for others alone', () => {
  const projects = [{ id: 'p', title: 'Surprise party', status: 'active' }] as Project[]
  const planner = plannerWith([task('Shopping', '10:00', 60, { projectId: 'p' })], { projects })
  // Refuses the project object alone: the task itself stays visible, and just the name of its
  // project becomes empty.
  const nameFor = (isVisible: boolean) =>
    snapshotAt('09:00', { ...planner, isVisibleForUser: item => isVisible || item !== projects[0] }).nextTask
      ?.projectName
  expect([nameFor(true), nameFor(false)]).toEqual(['Surprise party', ''])
})
