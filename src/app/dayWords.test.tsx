// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { Classic, DayPanel } from '../classic'
import { PhoneDayList } from '../classic/dayList/PhoneDayList'
import { AppProvider, FeatureProvider, SyncProvider } from '../core/contexts'
import { startTranslation } from '../core/translation'
import { FrameScheduleModal } from '../routines/frames/FrameScheduleModal'
import { MonthStatsStrip } from '../views/figures/MonthStatsStrip'
import { usePlanner } from './App'

// What is said of a day, from what the store holds.

const today = '2026-03-11' // a Wednesday
/**
 * The start time doubles as the id, so tasks put in one list need different start times.
 */
const task = (startTime: string, more = {}) => ({ id: startTime, title: 'Plan', date: today, startTime, ...more })
const done = { completed: true }
/**
 * The first two fill the hour from 09:00 to 10:00, one open and one done; the third has no
 * duration.
 */
const [open9, done9, at17] = [task('09:00', { duration: 60 }), task('09:00', { ...done, duration: 60 }), task('17:00')]
const ofYesterday = task('08:00', { date: '2026-03-10' })
const wholeDay = task('', { isAllDay: true })
/**
 * Day 3 is Wednesday, counted from Sunday as 0, so the frame falls on the day tested.
 */
const frame = { id: 'f', label: 'Work', start: '09:00', end: '10:00', days: [3], enabled: true }

/** A project with a session from 11:00 to 12:00 on this weekday. */
const sessionOn = (weekday: string) => ({
  id: 'boat',
  title: 'Boat',
  status: 'active',
  hyperzelvo: { enabled: true, scheduledDays: [weekday], scheduledTime: '11:00', createdAt: '2026-03-10' },
})
const projectsOff = { 'goals-projects-enabled': false }

/**
 * Set again at each render, so that a test can call the planner's newest functions from outside
 * the tree.
 */
let planner: ReturnType<typeof usePlanner>

/**
 * Runs the planner once and hands its three parts to the contexts, so what is shown reads the same
 * state the tests change.
 */
function Planner({ children }: { children: React.ReactNode }) {
  planner = usePlanner()
  return (
    <AppProvider value={planner.app}>
      <SyncProvider value={planner.sync}>
        <FeatureProvider value={planner.feature}>{children}</FeatureProvider>
      </SyncProvider>
    </AppProvider>
  )
}

type Stored = Record<string, unknown>

/**
 * Clock and storage are set before rendering, because the planner starts from what it finds there.
 * The keys in stored go without their prefix.
 */
function show(screen: React.ReactNode, clock: string, stored: Stored) {
  vi.setSystemTime(`${today}T${clock}`)
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(`dar-adarave-${key}`, JSON.stringify(value))
  return render(<Planner>{screen}</Planner>)
}

beforeAll(() => startTranslation())
beforeEach(() => {
  // This holds the clock still too: the time passed to show stays until a test moves it.
  vi.useFakeTimers()
  localStorage.clear()
  // Makes times read as 17:00 whatever the locale would choose.
  localStorage.setItem('dar-adarave-use-24h-clock', 'true')
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

describe('the day panel', () => {
  const panel = (
    <Classic form="tray" actions={{} as never} places={{} as never}>
      <DayPanel />
    </Classic>
  )
  const session = { projects: [sessionOn('wednesday')] }
  const done7 = task('07:00', { ...done, duration: 30 })

  // Free time runs from the clock to the next task or session, or else to midnight: 10:00 to the
  // session at 11:00 is 1h, to the task at 17:00 is 7h, and 13:00 to midnight is 11h. A frame does
  // not end it, hence 16h from 08:00. An anchored pattern also rules out anything said before or
  // after, such as praise for a day with a missed session. Null means that the panel is not there
  // at all.
  it.each<[string, string, Stored, RegExp | null]>([
    ['until a session', '10:00', { tasks: [at17], ...session }, /^10:00, 1h of free time/],
    ['without one', '10:00', { tasks: [at17] }, /^10:00, 7h of free time/],
    ['with projects off', '10:00', { tasks: [at17], ...session, ...projectsOff }, /^10:00, 7h of free time/],
    ['during a session', '11:00', { tasks: [at17], ...session }, /^Plan/],
    ['after the last task, before a session', '10:30', { tasks: [done9], ...session }, /^10:30, 30m of free time/],
    ['after an open task, before a session', '10:30', { tasks: [open9], ...session }, /Overdue10:30, 30m of free time/],
    ['during the last session', '11:30', { tasks: [done9], ...session }, null],
    ['after a missed session', '13:00', { tasks: [done9], ...session }, /^13:00, 11h of free time$/],
    [
      'after one of yesterday',
      '13:00',
      { tasks: [done9], projects: [sessionOn('tuesday')] },
      /^Nothing left for today$/,
    ],
    ['before a free frame', '08:00', { tasks: [done7], 'gtd-frames': [frame] }, /^08:00, 16h of free time.*scheduled$/],
    ['on a day that is done', '19:00', { tasks: [done9] }, /^19:00, all done!/],
    ['while yesterday is not done', '19:00', { tasks: [done9, ofYesterday] }, /^Nothing left for today$/],
    ['on an empty day', '19:00', {}, /^No tasks scheduled for today$/],
    ['under a filter', '10:00', { tasks: [task('17:00', { title: '#a' })] }, /^No tasks match the current filters.$/],
  ])('%s', (_, clock, stored, expected) => {
    show(panel, clock, stored)
    // Afterwards a task tagged #a is hidden, as the case 'under a filter' shows. The other titles
    // carry no tag, so their cases are unaffected.
    act(() => planner.app.clearTagFilter())
    // The query returns null where a get would throw, which the case without a panel needs.
    const region = screen.queryByRole('region', { name: 'Today' })
    if (expected) expect(region?.textContent).toMatch(expected)
    else expect(region).toBeNull()
  })

  // Today is Wednesday, so a session on Thursday is tomorrow's, and one on Friday leaves tomorrow
  // free.
  it.each([
    ['thursday', 'Day starts at 11:00'],
    ['friday', 'Tomorrow is wide open'],
  ])('on the eve of a session or not: %s', (weekday, expected) => {
    const { container } = show(panel, '20:00', { projects: [sessionOn(weekday)] })
    expect(container.textContent).toContain(expected)
  })
})

describe('the list of a phone', () => {
  // The first is said when the day holds no task, even if it has a frame; the second when there is
  // one, whether it is over, done or for all day.
  const [emptyNow, restNow] = ['Nothing scheduled yet.', 'Nothing else scheduled']
  const add = 'Tap + to add a task'
  const over = 'Nothing left for today'
  const noMatch = 'No tasks match the current filters.'

  // The last line praises only when no task is open and no session was missed. A task for 17:00
  // that is done by 10:00 leaves a single line, without the hint to add one.
  it.each<[string, string, Stored, string[]]>([
    ['with open tasks behind', '19:10', { tasks: [open9] }, [restNow, over, add]],
    ['when all is done', '19:10', { tasks: [done9] }, [restNow, over, 'All done — or tap + to add more']],
    ['after a missed session', '19:10', { tasks: [done9], projects: [sessionOn('wednesday')] }, [restNow, over, add]],
    ['after nothing but a frame', '19:10', { 'gtd-frames': [frame] }, [emptyNow, over, add]],
    ['on an empty day', '19:10', {}, [emptyNow, 'No items scheduled', add]],
    ['with a task for all day', '10:00', { tasks: [wholeDay] }, [restNow, add]],
    ['with a task that was done early', '10:00', { tasks: [{ ...at17, ...done }] }, [restNow]],
  ])('%s', (_, clock, stored, expected) => {
    const { container } = show(<PhoneDayList />, clock, stored)
    // arrayContaining passes over lines that were not expected, so the count below closes that
    // gap. Each expected line contains exactly one of the phrases; 'All done — or tap + to add
    // more' counts once, since its 'tap' is in lower case.
    expect([...container.querySelectorAll('p')].map(line => line.textContent)).toEqual(expect.arrayContaining(expected))
    expect(container.textContent?.match(/No items scheduled|Nothing|All done|Tap/g)).toHaveLength(expected.length)
  })

  it.each([
    [[{ ...wholeDay, date: '2026-03-12' }], restNow],
    [[], 'No items scheduled'],
  ])('on another day', (tasks, expected) => {
    const { container } = show(<PhoneDayList />, '10:00', { tasks })
    // Noon without a zone is local time, which keeps the date on the intended day in each time
    // zone.
    act(() => planner.app.goToDate(new Date('2026-03-12T12:00')))
    // Compared exactly: on a day other than today there is one line and no hint to add a task.
    expect([...container.querySelectorAll('p')].map(line => line.textContent)).toEqual([expected])
  })

  // At 10:00 a hidden task at 17:00 is still to come, so the filter is named. One at 08:00 is
  // behind, and the list speaks as if nothing else were planned. The hint to add a task appears
  // for today alone.
  it.each([
    ['today, ahead', '17:00', today, [noMatch, add]],
    ['today, behind', '08:00', today, [restNow, add]],
    ['another day', '08:00', '2026-03-12', [noMatch]],
  ])('under a filter that hides a task of %s', (_, startTime, date, expected) => {
    const { container } = show(<PhoneDayList />, '10:00', { tasks: [task(startTime, { date, title: '#a' })] })
    act(() => planner.app.clearTagFilter())
    act(() => planner.app.goToDate(new Date(`${date}T12:00`)))
    expect([...container.querySelectorAll('p')].map(line => line.textContent)).toEqual(expected)
  })
})

it('tells an empty inbox from one that is filtered', () => {
  // The frame favours a tag that the inbox task lacks, so the task is there but filtered out until
  // 'All tasks' is chosen.
  const inFrame = { ...frame, tagAffinity: ['boat'] }
  show(<FrameScheduleModal />, '08:00', { 'gtd-frames': [inFrame], unscheduled: [{ id: 'b', title: 'Read' }] })
  // The modal needs the frame as it falls on a day. If today had none, null would leave it closed
  // and the next lookup would throw.
  act(() => planner.app.setFrameScheduleModal(planner.app.getFrameInstancesForDate(today)[0] ?? null))
  expect(screen.getByText('No tasks match the current filters.')).toBeTruthy()
  fireEvent.click(screen.getByText('All tasks'))
  expect(screen.getByText('Read')).toBeTruthy()
  act(() => planner.app.setUnscheduledTasks([]))
  expect(screen.getByText('No inbox tasks to schedule')).toBeTruthy()
})

// The clock stands in March, so February is a month already over. The task moves to the shown
// date, which gives either month a figure.
it.each([
  [today, true],
  ['2026-02-11', false],
])('says of the figures of this month alone that they go up to today: %s', (date, expected) => {
  const { container } = show(<MonthStatsStrip />, '10:00', { tasks: [{ ...done9, date }] })
  act(() => planner.app.goToDate(new Date(`${date}T12:00`)))
  // If no element had a title, the result would be undefined, which equals neither true nor false,
  // so a missing strip fails both cases.
  expect(container.querySelector('[title]')?.getAttribute('title')?.includes('through today')).toBe(expected)
})
