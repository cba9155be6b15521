import {
  noTimes,
  overrideDeviceEvents,
  startOfWhole,
  updateDeviceEvent,
  wholeEvent,
  withChangedEvent,
} from '../../calendars'
import { type DeviceTimes, presentDeviceTimes, timedDeviceTimes } from '../../lib/deviceEventTimes'
import type { Task } from '../../tasks'
import type { Placement } from './dropRules'
import type { DragPlanner } from './planner'

// Events of the device's calendars are moved by these: the day shows what they have taken. No list that undo knows holds
// such events, so each move brings its own way back.

type Shown = Pick<Task, 'date' | 'startTime' | 'duration' | 'isAllDay'> & { deviceTimes: DeviceTimes }

const defaultMinutes = 60

const shownOf = (event: Task): Shown => ({
  date: event.date,
  startTime: event.startTime,
  duration: event.duration,
  isAllDay: event.isAllDay,
  deviceTimes: presentDeviceTimes(event),
})

type Planner = Pick<DragPlanner, 'setTasks' | 'pushUndoAction'>

const setShown = ({ setTasks }: Planner, event: Task, shown: Shown) =>
  setTasks(tasks => withChangedEvent(tasks, event, shown))

/** Since the calendar was read again, a moved event has an id of its new date. */
function findPresent({ setTasks }: Planner, event: Task, { date, startTime }: Shown): Task | undefined {
  const items = setTasks.now().filter(({ nativeEventId }) => nativeEventId === event.nativeEventId)
  const days = items.map(wholeEvent)
  return days.find(({ id }) => id === event.id) ?? days.find(day => day.date === date && day.startTime === startTime)
}

/** With `isWritten` the calendar is asked first. False when it refuses: the event stays as it was then. */
function show(planner: Planner, event: Task, from: Shown, shown: Shown, isWritten: boolean): boolean {
  const present = findPresent(planner, event, from)
  if (!present || (isWritten && !updateDeviceEvent(present, shown.deviceTimes))) return false
  // A time that the calendar doesn't know of is remembered here.
  const { date, startTime, duration, isAllDay, deviceTimes } = shown
  const isOwn = date && startTime && !isAllDay && deviceTimes.allDay
  const times = isOwn ? { date, startTime, duration: duration ?? defaultMinutes } : {}
  overrideDeviceEvents({ [String(present.id)]: { ...noTimes, ...times } })
  setShown(planner, present, shown)
  return true
}

/** `event` is what the undo step leads back to. */
function change(planner: Planner, event: Task, after: Shown, isWritten: boolean): boolean {
  const before = shownOf(event)
  if (!show(planner, event, before, after, isWritten)) return false
  planner.pushUndoAction({
    undo: () => ({ ok: show(planner, event, after, before, isWritten) }),
    redo: () => ({ ok: show(planner, event, before, after, isWritten) }),
  })
  return true
}

export function moveDeviceEvent(planner: Planner, item: Task, to: Placement, by: 'mouse' | 'touch') {
  const event = wholeEvent(item)
  const before = shownOf(event)
  // For the whole day: that is only shown, until the calendar is read again.
  if (!to.startTime)
    return change(planner, event, { ...before, date: to.date, startTime: '00:00', isAllDay: true }, false)
  const { date, startTime } = startOfWhole(item, to)
  const duration = event.duration || defaultMinutes
  const after = { ...before, date, startTime, duration, isAllDay: false }
  if (change(planner, event, { ...after, deviceTimes: timedDeviceTimes(date, startTime, duration) }, true)) return true
  // Out of the all-day row, a finger moves the event even when its calendar refuses.
  return by === 'touch' && event.isAllDay === true && change(planner, event, after, false)
}

/** `item` as it was before its edge was pulled, by so many minutes: the day already shows the new duration. */
export function resizeDeviceEvent(planner: Planner, item: Task, minutes: number): void {
  const event = wholeEvent(item)
  const before = shownOf(event)
  const duration = (event.duration ?? 0) + minutes
  const deviceTimes = timedDeviceTimes(event.date ?? '', event.startTime ?? '', duration)
  if (!change(planner, event, { ...before, duration, deviceTimes }, true)) setShown(planner, event, before)
}
