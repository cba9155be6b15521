import { isValidCivilDate, minutesToTime, timeToMinutes } from '../../lib/civilDate'

// Date and time before the title on a task's line: "2026-03-05 09:00-10:30 Call the bank".

const clock = '(\\d{1,2}):(\\d\\d)(?:\\s*([ap]m))?'
const rangeForm = new RegExp(`^${clock}-${clock}\\s+(\\S.*)$`, 'is')
const startForm = new RegExp(`^${clock}\\s+(\\S.*)$`, 'is')

/** Minutes of the day; null for a clock that has no such time. */
function minuteOf(hours = '', minutes = '', half = ''): number | null {
  const hour = Number(hours)
  const isPm = half.toLowerCase() === 'pm'
  const hourOfDay = isPm && hour < 12 ? hour + 12 : half && !isPm && hour === 12 ? 0 : hour
  return hourOfDay > 23 || Number(minutes) > 59 ? null : hourOfDay * 60 + Number(minutes)
}

export interface TimePrefix {
  startTime: string
  /** Minutes; null when only the start is told. */
  duration: number | null
  rest: string
}

export function parseTaskLineTimePrefix(text: string): TimePrefix | null {
  const range = rangeForm.exec(text)
  if (range) {
    const start = minuteOf(range[1], range[2], range[3])
    const end = minuteOf(range[4], range[5], range[6])
    if (start === null || end === null) return null
    const duration = end > start ? end - start : end - start + 1440
    return { startTime: minutesToTime(start), duration, rest: range[7] ?? '' }
  }
  const single = startForm.exec(text)
  const start = single && minuteOf(single[1], single[2], single[3])
  return start === null ? null : { startTime: minutesToTime(start), duration: null, rest: single?.[4] ?? '' }
}

export function formatTimePrefix(startTime: string | null | undefined, duration: number | null | undefined): string {
  if (!startTime) return ''
  return duration ? `${startTime}-${minutesToTime((timeToMinutes(startTime) + duration) % 1440)} ` : `${startTime} `
}

export interface TimedLine {
  date?: string | null
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
}

export function formatPrefix({ date, startTime, duration, isAllDay }: TimedLine, noteDate: string | null): string {
  const day = date && date !== noteDate ? `${date} ` : ''
  return day + (isAllDay ? '' : formatTimePrefix(startTime, duration))
}

/** A date before the title; numbers that are those of no day belong to the title. */
export function splitDate(text: string): { date: string | null; rest: string } {
  const [, date, rest] = /^(\d{4}-\d\d-\d\d)\s+(\S.*)$/s.exec(text) ?? []
  return rest && isValidCivilDate(date) ? { date, rest } : { date: null, rest: text }
}

/** Behind such a prefix, a title that would be read back as a time or a date gets a backslash (`withoutBackslash`). */
export function titleBehind(prefix: string, title: string): string {
  const isRead = splitDatePrefix(prefix + title).bareTitle === title.trim()
  return isRead ? title : title.replace(/^(\s*\d+)(?=[:-]\d)/, '$1\\')
}

/** "10:00 PM call" would be a call in the evening. So before such a title, the time tells its own half: "10:00am PM call". */
export const prefixBefore = (prefix: string, title: string): string =>
  /^[ap]m\s/i.test(title)
    ? prefix.replace(/(\d+)(:\d\d)(?=\s+$)/, (time, hours) => time + (Number(hours) < 12 ? 'am' : 'pm'))
    : prefix

/** The date in front, with the blank behind it, and the title without date and time. */
export function splitDatePrefix(text: string): { bareTitle: string; datePrefix: string } {
  const { date, rest } = splitDate(text.trim())
  return { bareTitle: parseTaskLineTimePrefix(rest)?.rest ?? rest, datePrefix: date ? `${date} ` : '' }
}
