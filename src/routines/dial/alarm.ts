import { addDays, minuteOfDay, minutesToTime, toDateKey } from '../../lib/civilDate'
import { askPhone } from '../../platform/bridges'
import { readText } from '../../platform/localStore'

// The next alarm of the phone.

/** In milliseconds since 1970. */
export function readNextAlarm(): number | null {
  const alarm = Number(askPhone('getNextAlarm'))
  return Number.isFinite(alarm) && alarm > 0 ? alarm : null
}

export interface DialAlarm {
  on: boolean
  /** From this minute of the day on, the dial shows an alarm of the next day. */
  fromMin: number
}

/** Any stored value as the setting. */
export function settleDialAlarm(stored: unknown): DialAlarm {
  const { on, fromMin } = (stored ?? {}) as Record<string, unknown>
  const isMinute = typeof fromMin === 'number' && Number.isInteger(fromMin) && fromMin >= 0 && fromMin < 1440
  return { on: on !== false, fromMin: isMinute ? fromMin : 1080 }
}

export function readDialAlarm(): DialAlarm {
  try {
    return settleDialAlarm(JSON.parse(readText('dar-adarave-dial-alarm') ?? 'null'))
  } catch {
    return settleDialAlarm(null)
  }
}

export interface DialAlarmWindow {
  mode: 'today' | 'tomorrow'
  min: number
  hhmm: string
}

/** How the dial of today shows an alarm; null when it does not. */
export function getDialAlarmWindow(now: Date, alarm: number | null, fromMin: number): DialAlarmWindow | null {
  if (alarm === null || alarm <= now.getTime()) return null
  const moment = new Date(alarm)
  const [today, date] = [toDateKey(now), toDateKey(moment)]
  const hhmm = minutesToTime(minuteOfDay(moment))
  if (date === today) return { mode: 'today', min: minuteOfDay(moment), hhmm }
  return date === addDays(today, 1) && minuteOfDay(now) >= fromMin ? { mode: 'tomorrow', min: 0, hhmm } : null
}
