// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import type { Task } from '../../tasks'
import { DeviceEventNotesEditor } from './DeviceEventNotesEditor'

/**
 * The planner's date, 4 May, lies inside the device's span of 1 to 5 May. That way a write that
 * took its days from `date` would show up as a wrong start.
 */
const holiday: Task = {
  id: 'native-7',
  title: 'Holiday',
  date: '2026-05-04',
  isAllDay: true,
  duration: 60,
  nativeEventId: '7',
  notes: 'By train',
  deviceTimes: { start: '2026-05-01', end: '2026-05-05', allDay: true },
}
/**
 * setTasks applies the updater at once, so `tasks` holds the result without a React state behind
 * it.
 */
let tasks = [holiday]
const setTasks = (change: (tasks: Task[]) => Task[]) => {
  tasks = change(tasks)
}
vi.mock('../../core', async load => ({ ...(await load<object>()), useAppContext: () => ({ setTasks }) }))
// Translations come back as their keys, which is why the field is found by 'common.description'.
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))
afterEach(cleanup)

it('keeps a description that the device refuses', () => {
  // The bridge answers with JSON text, not an object. After a refusal the notes are expected in
  // localStorage under the native id "7".
  globalThis.TolvaneNative = { updateEvent: () => '{"success":false}' }
  render(<DeviceEventNotesEditor task={holiday} />)
  const field = screen.getByLabelText('common.description')
  fireEvent.change(field, { target: { value: 'By boat' } })
  fireEvent.blur(field)
  expect(localStorage.getItem('dar-adarave-native-time-overrides')).toBe('{"7":{"notes":"By boat"}}')
})

it('writes a changed description to the device, and leaves the days of the event alone', () => {
  const written: unknown[] = []
  globalThis.TolvaneNative = {
    updateEvent(text) {
      written.push(JSON.parse(text))
      return '{"success":true}'
    },
  }
  render(<DeviceEventNotesEditor task={holiday} />)
  const field = screen.getByLabelText('common.description')
  // Leaving the field untouched must not reach the device; only the second blur, after a change,
  // may write.
  fireEvent.blur(field)
  expect(written).toEqual([])
  fireEvent.change(field, { target: { value: 'By boat' } })
  fireEvent.blur(field)
  // Start and end equal deviceTimes, and the missing location is sent as an empty string.
  expect(written).toEqual([
    { id: '7', title: 'Holiday', start: '2026-05-01', end: '2026-05-05', allDay: true, notes: 'By boat', location: '' },
  ])
  expect(tasks).toEqual([expect.objectContaining({ id: 'native-7', notes: 'By boat' })])
})
