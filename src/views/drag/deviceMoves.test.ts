// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { withChangedEvent } from '../../calendars'
import type { SharedSetter } from '../../core'
import type { Task } from '../../tasks'
import { moveDeviceEvent, resizeDeviceEvent } from './deviceMoves'
import type { DragPlanner } from './planner'

const overridesKey = 'dar-adarave-native-time-overrides'
/**
 * The task stands on 4 May, but the event itself runs from 1 May on. Undo has to write back these
 * device times, not the day of the task.
 */
const holiday: Task = {
  id: 'native-cal-7-2026-05-04',
  title: 'Holiday',
  date: '2026-05-04',
  startTime: null,
  duration: 60,
  isAllDay: true,
  imported: true,
  _native: true,
  nativeEventId: '7',
  deviceTimes: { start: '2026-05-01', end: '2026-05-05', allDay: true },
}
const red = { color: 'bg-red-500' }
const evening = { date: '2026-05-06', startTime: '23:30' }

let tasks: Task[]
let steps: Parameters<DragPlanner['pushUndoAction']>[0][]
let written: unknown[]
/**
 * Takes a list or a function like the shared setter and applies it at once, so the tests can look
 * at the tasks right after a move.
 */
const setTasks = Object.assign(
  (next: Task[] | ((previous: Task[]) => Task[])) => {
    tasks = typeof next === 'function' ? next(tasks) : next
  },
  { now: () => tasks },
) as SharedSetter<Task[]>
const planner = { setTasks, pushUndoAction: (step: (typeof steps)[number]) => void steps.push(step) }

/**
 * Both directions are JSON text. Each update is recorded, also one that is refused.
 */
const answer = (success: boolean) => {
  globalThis.TolvaneNative = {
    updateEvent(text) {
      written.push(JSON.parse(text))
      return JSON.stringify({ success })
    },
  }
}
const overrides = () => JSON.parse(localStorage.getItem(overridesKey) ?? '{}')

beforeEach(() => {
  tasks = [holiday]
  steps = []
  written = []
  // The colour is kept under the event's id and the time under the task's id, so the tests can
  // tell whether only the time goes.
  localStorage.setItem(overridesKey, JSON.stringify({ 7: red, [holiday.id]: { startTime: '08:00' } }))
})

test('a taken move is shown, and undo writes the times that the device had', () => {
  answer(true)
  expect(moveDeviceEvent(planner, holiday, evening, 'mouse')).toBe(true)
  expect(tasks[0]).toMatchObject({ ...evening, isAllDay: false })
  // The device now has the new time, so the override of the time is gone and the colour stays.
  expect(overrides()).toEqual({ 7: red })
  steps[0]?.undo()
  expect(tasks[0]).toEqual(holiday)
  // 60 minutes from 23:30 pass midnight and end at 00:30 on 7 May. The second write comes from
  // undo.
  expect(written).toMatchObject([{ end: '2026-05-07T00:30:00', allDay: false }, holiday.deviceTimes])
})

test('a refused move leaves the event where it was; a finger takes it out of the all-day row all the same', () => {
  answer(false)
  expect(moveDeviceEvent(planner, holiday, evening, 'mouse')).toBe(false)
  // With a mouse, a refusal changes no task and leaves no undo step.
  expect([tasks, steps]).toEqual([[holiday], []])
  expect(moveDeviceEvent(planner, holiday, evening, 'touch')).toBe(true)
  // The device times stay as they were, because the device took nothing; the new place lives in
  // the override alone.
  expect(tasks[0]).toMatchObject({ ...evening, deviceTimes: holiday.deviceTimes })
  expect(overrides()).toEqual({ 7: red, [holiday.id]: { ...evening, duration: 60 } })
  steps[0]?.undo()
  expect([tasks, overrides()]).toEqual([[holiday], { 7: red }])
})

test('the second day of a long event moves and pulls the whole of it', () => {
  answer(true)
  const deviceTimes = { start: '2026-05-06T18:00:00', end: '2026-05-07T12:00:00', allDay: false }
  const place = { date: '2026-05-06', startTime: '18:00', duration: 1080, isAllDay: false }
  const fair: Task = { ...holiday, id: 'native-cal-7-2026-05-06', ...place, deviceTimes }
  // Splits the event by day: 1080 minutes from 18:00 make 360 until midnight and 720 after it.
  tasks = withChangedEvent([fair], fair, {})
  const [before, second] = [tasks, tasks[1] as Task]
  const shown = () => tasks.map(({ date, startTime, duration }) => [date, startTime, duration])
  expect(shown()).toEqual([
    ['2026-05-06', '18:00', 360],
    ['2026-05-07', '00:00', 720],
  ])
  // The second part goes from 00:00 to 03:00, so the whole event shifts by three hours, to 21:00
  // until 15:00.
  moveDeviceEvent(planner, second, { date: '2026-05-07', startTime: '03:00' }, 'mouse')
  expect(shown()).toEqual([
    ['2026-05-06', '21:00', 180],
    ['2026-05-07', '00:00', 900],
  ])
  steps[0]?.undo()
  expect(tasks).toEqual(before)
  // The 60 is added to the length, not the new length: the end goes from 12:00 to 13:00, and 720
  // becomes 780.
  resizeDeviceEvent(planner, second, 60)
  expect(shown()[1]).toEqual(['2026-05-07', '00:00', 780])
  expect(written).toMatchObject([
    { start: '2026-05-06T21:00:00', end: '2026-05-07T15:00:00' },
    deviceTimes,
    { start: deviceTimes.start, end: '2026-05-07T13:00:00' },
  ])
})
