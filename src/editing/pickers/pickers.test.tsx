// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { DatePickerModal } from './DatePickerModal'
import { DeadlinePicker } from './DeadlinePicker'
import { TimePickerDialog } from './TimePickerDialog'

/**
 * `vi.mock` is moved above the imports, so what its factory uses has to be hoisted as well. Weeks
 * begin on Monday here.
 */
const planner = vi.hoisted(() => ({ weekStartDay: 1, setDeadline: vi.fn(), clearDeadline: vi.fn() }))
vi.mock('../../core', () => ({ useAppContext: () => planner }))
// Texts appear as their keys, which is why the tests look for names like "common.ok".
vi.mock('../../ui/useTranslation', () => ({
  useTranslation: () => ({ t: (key: string) => key, i18n: { resolvedLanguage: 'en' } }),
}))

beforeEach(() => {
  // Months count from 0, so this is 15 April 2026. Only `Date` is faked; timers run as usual.
  vi.useFakeTimers({ now: new Date(2026, 3, 15, 10), toFake: ['Date'] })
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.clearAllMocks()
})

const press = (name: string) => fireEvent.click(screen.getByText(name))
/**
 * Keys go to whatever has the focus, so these tests also fail if the focus is in the wrong place.
 */
const key = (name: string) => fireEvent.keyDown(document.activeElement ?? document.body, { key: name })
const focusedDay = () => document.activeElement?.getAttribute('data-date')

it('picks the hour, then the minute, and tells nobody before OK', () => {
  const onChange = vi.fn()
  const onClose = vi.fn()
  render(
    <TimePickerDialog value="12:30" onChange={onChange} onClose={onClose} isTablet={false} use24HourClock={false} />,
  )
  // Leaves the afternoon: hour 12 becomes 0, and the "9" pressed next means 9 and not 21. The "10"
  // after it is already a minute.
  press('PM')
  press('9')
  press('10')
  expect(onChange).not.toHaveBeenCalled()
  press('common.ok')
  expect(onChange).toHaveBeenCalledExactlyOnceWith('09:10')
  expect(onClose).toHaveBeenCalledOnce()
})

it('goes through the days by arrow keys, into the next month too', () => {
  const onChange = vi.fn()
  render(<DatePickerModal value="2026-04-30" onChange={onChange} onClose={() => {}} />)
  // A Wednesday: Monday and Tuesday stay empty.
  expect(screen.getByText('1').parentElement?.children[9]).toBe(screen.getByText('1'))
  expect(focusedDay()).toBe('2026-04-30')
  // Right leads from 30 April to 1 May and turns the page, then down adds a week.
  key('ArrowRight')
  key('ArrowDown')
  expect(focusedDay()).toBe('2026-05-08')
  fireEvent.click(document.activeElement as Element)
  expect(onChange).toHaveBeenCalledWith('2026-05-08')
})

it('sets a deadline, and steps back from its month by Escape', () => {
  const onClose = vi.fn()
  render(
    <div className="deadline-picker-container">
      <button type="button">flag</button>
      <DeadlinePicker taskId="t" currentDeadline="2026-04-15" onClose={onClose} />
    </div>,
  )
  expect(screen.getByText('task.dueOn')).toBeTruthy()
  press('task.pickDate')
  expect(focusedDay()).toBe('2026-04-15')
  // Only the month closes, so the menu's own entries can be pressed again below.
  key('Escape')
  expect(onClose).not.toHaveBeenCalled()
  press('common.nextWeek')
  expect(planner.setDeadline).toHaveBeenCalledWith('t', '2026-04-22')
  // The flag lies within the container, so its press doesn't close. The one call counted here came
  // from choosing next week.
  fireEvent.pointerDown(screen.getByText('flag'))
  expect(onClose).toHaveBeenCalledOnce()
  // The mocked `onClose` removes nothing, so the menu is still there: the press outside and Escape
  // add one call each.
  fireEvent.pointerDown(document.body)
  key('Escape')
  expect(onClose).toHaveBeenCalledTimes(3)
})
