import { addDays, daysUntil } from '../../lib/civilDate'
import { type DeviceTimes, presentDeviceTimes, timedDeviceTimes } from '../../lib/deviceEventTimes'
import type { Task } from '../../tasks'
import type { DeviceOverride } from './deviceOverrides'

/** What can be changed of an event of the device. */
export interface EventForm {
  title: string
  date: string
  startTime: string
  duration: number
  isAllDay: boolean
  /** "" for that of its calendar. */
  color: string
  notes: string
}

export const formOf = ({ title, date, startTime, duration, isAllDay, color, notes }: Task): EventForm => ({
  title,
  date: date ?? '',
  startTime: startTime || '09:00',
  duration: duration || 60,
  isAllDay: isAllDay === true,
  color: color ?? '',
  notes: notes ?? '',
})

/** `texts` hold for all days of a series, `times` for this one. A blank title changes nothing. */
export function whatChanged(event: Task, form: EventForm): { texts: DeviceOverride; times?: DeviceOverride } {
  const before = formOf(event)
  const { date, startTime, duration, isAllDay, color, notes } = form
  const title = form.title.trim()
  const texts = {
    ...(title && title !== before.title && { title }),
    ...(notes.trim() !== before.notes.trim() && { notes }),
    color: color || undefined,
  }
  const isSameDay = date === before.date && isAllDay === before.isAllDay
  const isSameTime = isAllDay || (startTime === before.startTime && duration === before.duration)
  if (isSameDay && isSameTime) return { texts }
  return { texts, times: { date, startTime: isAllDay ? undefined : startTime, duration, isAllDay } }
}

/** What the calendar is to hold. `kept` is what the planner alone knows of this day so far. */
export function timesToWrite(event: Task, form: EventForm, kept: DeviceOverride = {}): DeviceTimes {
  const isKept = Object.keys(kept).length > 0
  const present = presentDeviceTimes(event)
  if (!isKept && !whatChanged(event, form).times) return present
  if (!form.isAllDay) return timedDeviceTimes(form.date, form.startTime, form.duration)
  if (!present.allDay) return { start: form.date, end: form.date, allDay: true }
  // One that lasts several days goes on doing so.
  const dateThere = kept.date ? String(event.id).slice(-10) : (event.date ?? form.date)
  const days = daysUntil(form.date, dateThere) ?? 0
  return { start: addDays(present.start, days), end: addDays(present.end, days), allDay: true }
}
