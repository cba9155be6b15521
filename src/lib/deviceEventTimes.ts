import { addDays, minutesToTime, timeToMinutes } from './civilDate'

/** When an event of a device calendar takes place: local date-times, or plain dates when it lasts whole days. */
export interface DeviceTimes {
  start: string
  end: string
  allDay: boolean
}

interface DeviceEvent {
  date?: string | null
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
  /** As the device delivered them, or has taken them since. */
  deviceTimes?: unknown
}

/** The times of an event that is moved or pulled. What passes midnight ends on a later date. */
export function timedDeviceTimes(date: string, startTime: string, duration: number): DeviceTimes {
  const moment = (minute: number) => `${addDays(date, Math.floor(minute / 1440))}T${minutesToTime(minute % 1440)}:00`
  const start = timeToMinutes(startTime)
  return { start: moment(start), end: moment(start + duration), allDay: false }
}

/** The present times of an event, for a change that leaves them alone: its item knows neither its last day nor its exact length. */
export function presentDeviceTimes({ date, startTime, duration, isAllDay, deviceTimes }: DeviceEvent): DeviceTimes {
  if (deviceTimes) return deviceTimes as DeviceTimes
  const day = date ?? ''
  return isAllDay ? { start: day, end: day, allDay: true } : timedDeviceTimes(day, startTime ?? '', duration ?? 0)
}
