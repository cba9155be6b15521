// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'

type Listener = (message: { data: unknown }) => void
/**
 * One listener for each channel, and so for each window. The map is new in each test, so that
 * windows of an earlier one hear nothing.
 */
let listeners: Map<object, Listener>

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-11T21:00:00') })
  listeners = new Map()
  vi.stubGlobal(
    'BroadcastChannel',
    class {
      addEventListener = (_: string, listener: Listener) => void listeners.set(this, listener)
      removeEventListener = () => void listeners.delete(this)
      postMessage(data: unknown) {
        // As with a real channel, the sender does not hear itself. Here the others hear at once,
        // before postMessage returns.
        for (const [channel, hear] of listeners) if (channel !== this) hear({ data })
      }
    },
  )
  vi.stubGlobal('Worker', undefined)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** A window has the modules' memory for itself. */
async function openWindow() {
  // Has to come before the imports: they then load the modules anew, and two windows share nothing
  // but the channel.
  vi.resetModules()
  const { useSharedState } = await import('../../core')
  const { useFocusMode } = await import('./useFocusMode')
  const lists = { tasks: [], unscheduledTasks: [], recurringTasks: [], recycleBin: [] }
  const planner = {
    ...lists,
    currentTime: new Date(),
    // The lists stay empty, so sessions leave their traces only in the log.
    listsNow: () => lists,
    getTasksForDate: () => [],
    changeLists: () => true,
    completeById() {},
    playFocusSound() {},
    markOnboardingStep() {},
  }
  const { result } = renderHook(() => {
    const [focusLog, setFocusLog] = useSharedState({})
    return { focusLog, ...useFocusMode({ ...planner, setFocusLog } as Parameters<typeof useFocusMode>[0]) }
  })
  return {
    page: () => result.current.focusPage,
    log: () => result.current.focusLog,
    focus: () => result.current,
    start() {
      // The timer starts only from the settings page, so the page is opened first.
      act(() => result.current.openFocusMode())
      act(() => result.current.startFocusTimer())
    },
  }
}
/**
 * The async variant lets promises settle between timers.
 */
const pass = (minutes: number) => act(() => vi.advanceTimersByTimeAsync(minutes * 60_000))

it('goes on while another window closes the figures of an earlier session', async () => {
  const [one, other] = [await openWindow(), await openWindow()]
  one.start()
  await pass(5)
  act(() => one.focus().exitFocusMode())
  other.start()
  await pass(5)
  // Window one shows only figures by now. Closing them must neither take over nor end the session
  // that the other counts.
  act(() => one.focus().dismissFocusStats())
  expect([one.page(), other.page()]).toEqual([null, 'timer'])
})

// The first row grants a lock at once, the second has no locks at all.
it.each([
  ['with locks', { request: (_: string, __: object, work: (lock: object) => unknown) => work({}) }],
  ['without locks', undefined],
])('counts no night as work, whichever window wakes first: %s', async (_, locks) => {
  vi.stubGlobal('navigator', { locks })
  const [one, other] = [await openWindow(), await openWindow()]
  one.start()
  // A session runs already, so this shows it instead of the settings.
  act(() => other.focus().openFocusMode())
  await pass(5)
  // Moves the clock without firing a timer, as when a computer sleeps.
  vi.setSystemTime(Date.now() + 10 * 3_600_000)
  await act(async () => void other.focus().focusClock.catchUp())
  await pass(1)
  const minutes = [one, other].flatMap(window => JSON.stringify(window.log()).match(/"totalMinutes":\d+/g) ?? [])
  expect(minutes.length).toBeGreaterThan(0)
  // Whichever windows hold an entry, they agree on the 5 minutes before the gap.
  expect(new Set(minutes)).toEqual(new Set(['"totalMinutes":5']))
})
