// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import type { ComponentType, ReactNode } from 'react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type Account, AccountContext } from '../../accounts/AccountContext'
import { useSharedState } from '../../core/members'
import { msUntilNextDayStart, readMidnightViews, stashMidnightViews } from '../../core/midnight'
import { reportBusy } from '../../core/pageBusy'
import { toDateKey } from '../../lib/civilDate'
import { useMidnight } from './useMidnight'

/**
 * Ten seconds before midnight on 1 March, as months count from 0.
 */
const evening = new Date(2026, 2, 1, 23, 59, 50)
const openViews = { desktop: 'week', mobile: 'list' }
const reload = vi.fn()

beforeEach(() => {
  vi.useFakeTimers({ now: evening })
  // With an empty search there is no date to drop from the address, and the reload is only
  // counted.
  vi.stubGlobal('location', { search: '', reload })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
  reload.mockReset()
})

/**
 * Each render reads the faked clock anew, so a rerender stands for a tick of the planner's clock.
 * The selected date lies at noon, which keeps the hook from correcting its hour.
 */
function open(wrapper?: ComponentType<{ children: ReactNode }>) {
  return renderHook(
    () => {
      const [selectedDate, setSelectedDate] = useSharedState(new Date(2026, 2, 1, 12))
      useMidnight({ currentTime: new Date(), selectedDate, setSelectedDate, openViews })
      return { selectedDate, setSelectedDate }
    },
    { wrapper },
  )
}

// The new day starts half a minute after midnight: 10 s + 30 s make 40,000 ms. From 00:00:10 it is
// 86,390 s to the next midnight, and 30 s more make 86,420,000 ms.
it.each([
  [evening, 40_000],
  [new Date(2026, 2, 1, 0, 0, 10), 86_420_000],
])('at %s the next day begins in %i ms', (now, ms) => {
  expect(msUntilNextDayStart(now)).toBe(ms)
})

it('reloads with the open views, once nothing is being written', () => {
  let isWriting = true
  const stop = reportBusy(() => isWriting)
  const { unmount } = open()
  // The timer is due after 40 s, so the reload has been held back for over four minutes by now.
  vi.advanceTimersByTime(5 * 60_000)
  expect(reload).not.toHaveBeenCalled()
  isWriting = false
  vi.advanceTimersByTime(5000)
  expect(reload).toHaveBeenCalledOnce()
  expect(readMidnightViews(new Date())).toEqual(openViews)
  unmount()
  stop()
})

it.each(['pointerdown', 'wheel'])('reloads only when the page has been let alone for a while: after a %s', touch => {
  open()
  // Now it is 00:00:32, two seconds after the timer. The touch that follows holds the reload for
  // 15 s, and the next look after that lets it through.
  vi.advanceTimersByTime(42_000)
  window.dispatchEvent(new Event(touch))
  vi.advanceTimersByTime(15_000)
  expect(reload).not.toHaveBeenCalled()
  vi.advanceTimersByTime(5000)
  expect(reload).toHaveBeenCalledOnce()
})

it('begins the new day as the device wakes up, and not hours later', () => {
  const { rerender } = open()
  // No timer has run meanwhile.
  vi.setSystemTime(new Date(2026, 2, 2, 8, 0, 0))
  // Setting the clock fires no timers. The rerender brings a new date, which sets the timer anew
  // with a moment already past, so it fires at once.
  rerender()
  vi.advanceTimersByTime(6000)
  expect(reload).toHaveBeenCalledOnce()
})

it('asks the account first: whoever wakes up without it keeps the open planner', async () => {
  let answer = () => {}
  const asked = new Promise<void>(resolve => {
    answer = resolve
  })
  // The session must be truthy, or the account would not be asked at all.
  const account = { session: {}, retrySync: () => asked } as Account
  const { rerender } = open(({ children }) => <AccountContext value={account}>{children}</AccountContext>)
  vi.setSystemTime(new Date(2026, 2, 2, 8, 0, 0))
  rerender()
  // The async variant lets promise callbacks run between the timers. The open question alone holds
  // the reload for this minute.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reload).not.toHaveBeenCalled()
  answer()
  await vi.advanceTimersByTimeAsync(6000)
  expect(reload).toHaveBeenCalledOnce()
})

describe('whose account has answered after midnight', () => {
  const retrySync = vi.fn(async () => {})
  beforeEach(async () => {
    retrySync.mockReset().mockResolvedValue()
    const account = { session: {}, retrySync: () => retrySync() } as Account
    open(({ children }) => <AccountContext value={account}>{children}</AccountContext>)
    // Stops two seconds after the timer: the account has been asked and has answered, but the page
    // has not reloaded yet.
    await vi.advanceTimersByTimeAsync(42_000)
    expect(retrySync).toHaveBeenCalledOnce()
  })

  // Each case makes the first answer stale in its own way: a key changes the time of the last
  // touch, and the jump of the clock exceeds the five minutes that count as sleep.
  it.each([
    ['somebody has worked on', () => window.dispatchEvent(new Event('keydown'))],
    // No timer has run meanwhile.
    ['the device has slept', () => vi.setSystemTime(new Date(2026, 2, 2, 7))],
  ])('asks it again once %s, and keeps the open planner without it', async (_, happen) => {
    let answer = () => {}
    const asked = new Promise<void>(resolve => {
      answer = resolve
    })
    // The second question stays open, so a reload before the answer would mean that the old one
    // was still trusted.
    retrySync.mockReturnValue(asked)
    happen()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(reload).not.toHaveBeenCalled()
    answer()
    await vi.advanceTimersByTimeAsync(6000)
    expect(reload).toHaveBeenCalledOnce()
  })

  it('begins the new day also in a hidden tab, whose timers run once a minute', async () => {
    for (let minute = 0; minute < 10; minute++) {
      // Jumps 59.5 s without timers and then runs half a second of them, a minute per round. Such
      // gaps stay below the five minutes for sleep, so the answer of the account remains valid.
      vi.setSystemTime(Date.now() + 59_500)
      await vi.advanceTimersByTimeAsync(500)
    }
    expect(reload).toHaveBeenCalledOnce()
  })
})

it('begins the new day also where the address asks for the old one', () => {
  // The real location is needed here, because replacing the history entry has to change the
  // address that is checked below.
  vi.unstubAllGlobals()
  history.replaceState({ sheet: 1 }, '', '/?layout=classic&date=2026-03-01')
  vi.spyOn(location, 'reload').mockImplementation(reload)
  open()
  vi.advanceTimersByTime(60_000)
  expect(reload).toHaveBeenCalledOnce()
  // Only the date goes; the other parameter and the state of the history entry stay.
  expect([location.search, history.state]).toEqual(['?layout=classic', { sheet: 1 }])
})

// Two minutes are still accepted, one millisecond more is not, and neither are views stamped in
// the future.
it.each([
  [120_000, openViews],
  [120_001, { desktop: null, mobile: null }],
  [-1, { desktop: null, mobile: null }],
])('views handed over %i ms ago', (age, views) => {
  stashMidnightViews(openViews, new Date(Date.now() - age))
  expect(readMidnightViews(new Date())).toEqual(views)
})

it('moves a view of today on with the clock after five minutes without a touch', () => {
  const { result, rerender } = open()
  const shown = () => toDateKey(result.current.selectedDate)
  // Touched at 23:59:50. At 00:04:00 only 4 min 10 s have passed and the day stays; at 00:05:00 it
  // is 5 min 10 s, and the view moves on.
  window.dispatchEvent(new Event('keydown'))
  vi.setSystemTime(new Date(2026, 2, 2, 0, 4, 0))
  rerender()
  expect(shown()).toBe('2026-03-01')
  vi.setSystemTime(new Date(2026, 2, 2, 0, 5, 0))
  rerender()
  expect(shown()).toBe('2026-03-02')
})
