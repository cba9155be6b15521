// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useTimelineScroll } from './useTimelineScroll'

const scrollTo = vi.fn()
/**
 * The mock replaces the element's own scrolling: it records calls but leaves scrollTop as it was.
 * Tests that need a position set it themselves.
 */
const calendar = Object.assign(document.createElement('div'), { scrollTo })
/**
 * Noon of the same day as the present time, so this input shows today. The other inputs are copies
 * with single fields changed.
 */
const desk = {
  calendarRef: { current: calendar },
  timeGridRef: { current: null },
  // At 161 px an hour, expected positions are whole hours times 161.
  getHourHeight: () => 161,
  selectedDate: new Date(2026, 4, 4, 12),
  currentTime: new Date(2026, 4, 4, 14, 20),
  isMobile: false,
  mobileActiveTab: 'tolvane',
  mobileViewMode: 'grid',
  tabletListView: false,
  tabletRuzaView: false,
  effectiveViewMode: 'multi',
}
const phone = { ...desk, isMobile: true, mobileActiveTab: 'timeline' }

beforeEach(() => {
  // The clock has to agree with currentTime above, since timers and the present hour are both
  // tested.
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 14, 20) })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  // The mock and the calendar are shared by all tests, so recorded calls would otherwise leak into
  // the next one.
  scrollTo.mockClear()
})

/** The positions that the calendar has been brought to. */
const scrolled = () => scrollTo.mock.calls.map(([{ top }]) => top)

test.each([
  ['today', desk, [14 * 161]],
  ['another day', { ...desk, selectedDate: new Date(2026, 4, 5, 12) }, []],
  ['another view', { ...desk, effectiveViewMode: 'week' }, [0]],
  ['a phone', phone, [14 * 161]],
  ['a free day on a phone', { ...phone, selectedDate: new Date(2026, 4, 5, 12) }, [14 * 161]],
  ["a phone's list", { ...phone, mobileViewMode: 'list' }, []],
])('a new date stands at the present hour: %s', (_, input, positions) => {
  const { result } = renderHook(() => useTimelineScroll(input))
  result.current.openTimeline(false)
  expect(scrolled()).toEqual(positions)
})

const at = (top: number) => ({ getBoundingClientRect: () => new DOMRect(0, top) })

// Starts are given in hours and are deliberately unsorted: the earliest, 8.25, is rounded down to
// 8. A block at 0 counts only when no later one is there.
test.each([
  ['its first task', [10.5, 8.25, 20], 8],
  ['its first task after a night that began the day before', [0, 8.25], 8],
  ['midnight, when nothing else is there', [0], 0],
])('another day opens on a phone at %s', (_, hours, hour) => {
  const column = Object.assign(document.createElement('div'), at(300))
  column.dataset.dateColumn = ''
  for (const start of hours) {
    // Blocks are offset by the column's own top of 300, so 8.25 stands at 1628.25 and has to be
    // measured from the column.
    const block = Object.assign(document.createElement('div'), at(300 + start * 161))
    block.dataset.taskId = ''
    column.append(block)
  }
  calendar.replaceChildren(column)
  const { result } = renderHook(() => useTimelineScroll({ ...phone, selectedDate: new Date(2026, 4, 5, 12) }))
  result.current.openTimeline(true)
  expect(scrolled()).toEqual([hour * 161])
  calendar.replaceChildren()
})

test('from one day to another, a phone stays at its hour', () => {
  // A position other than the top is what keeps the phone where it is, even with the same argument
  // that made it look for a task above. It is reset below for the tests that follow.
  calendar.scrollTop = 18 * 161
  const { result } = renderHook(() => useTimelineScroll({ ...phone, selectedDate: new Date(2026, 4, 5, 12) }))
  result.current.openTimeline(true)
  expect(scrolled()).toEqual([])
  calendar.scrollTop = 0
})

test('on a desk it follows the day every half hour', () => {
  renderHook(() => useTimelineScroll(desk))
  // From 14:20 the next half hour is 10 minutes away, so one millisecond earlier nothing has
  // moved. The second step ends at 15:00 exactly and takes in both 14:30 and 15:00.
  act(() => void vi.advanceTimersByTime(10 * 60_000 - 1))
  expect(scrolled()).toHaveLength(0)
  act(() => void vi.advanceTimersByTime(30 * 60_000 + 1))
  expect(scrolled()).toEqual([14 * 161, 15 * 161])
})

test('in a hidden tab, where a browser may forget to glide, it goes on at once', () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  renderHook(() => useTimelineScroll(desk))
  act(() => void vi.advanceTimersByTime(10 * 60_000))
  expect(scrollTo).toHaveBeenLastCalledWith({ top: 14 * 161, behavior: 'instant' })
  hidden.mockRestore()
})

test('it tells when now is out of sight, and when it is back', () => {
  document.body.append(calendar)
  const { result } = renderHook(() => useTimelineScroll(desk))
  // 14:20 lies at about 2308 px, above the 2576 px where the view now begins.
  calendar.scrollTop = 16 * 161
  act(() => void calendar.dispatchEvent(new Event('scroll')))
  expect(result.current.timelineScrolledAway).toBe(true)
  // As the mock moves nothing, scrollTop still reads 16 hours here. The flag can stay false only
  // if the following scroll event is ignored.
  act(() => result.current.scrollToCurrentHour(true))
  // The events of its own scrolling don't count.
  act(() => void calendar.dispatchEvent(new Event('scroll')))
  expect(result.current.timelineScrolledAway).toBe(false)
})
