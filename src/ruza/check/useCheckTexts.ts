/*
 * Supplies the wording of days, moments, slots, plans and Dos for the look back at one date, in
 * the user's language and time format. Ranges are built from two moments, each of which names its
 * day only where that isn't plain from the date looked at.
 */
import { useAppContext } from '../../core'
import { dayAtNoon, minutesToTime } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import type { PlannedSlot } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { splitAbsoluteMinute } from '../doTimes'
import { type PlanSnapshot, type RuzaRecord, timedPlanInterval } from '../records'

/** Days and times as the look back at one date writes them: the date itself goes without saying. */
export function useCheckTexts(date: string) {
  const language = useLanguage()
  const { formatTime } = useAppContext()

  const dayText = (day: string) => {
    // Undefined leaves the year out. Seen from 2024-12-31, the day 2025-01-01 is written with its
    // year.
    const year = day.slice(0, 4) === date.slice(0, 4) ? undefined : 'numeric'
    return formatDateForLocale(dayAtNoon(day), { weekday: 'short', month: 'short', day: 'numeric', year }, language)
  }
  /** `since`: the day on which it began. */
  const momentText = (day: string, time: string | null, since = day) =>
    day === date && since === date ? formatTime(time) : `${dayText(day)} ${formatTime(time)}`

  return {
    dayText,
    momentText,
    // Unlike a moment, a slot names its day even when that is the date itself.
    slotText: ({ date: day, startTime, isAllDay }: PlannedSlot) =>
      isAllDay ? dayText(day) : `${dayText(day)} ${formatTime(startTime)}`,
    planText(plan: PlanSnapshot) {
      // The end is an absolute minute that may fall on the next day: 23:30 plus 60 minutes gives
      // 00:30 there. Passing the plan's date as the start makes the end name its day, too, if the
      // plan began on another one.
      const end = splitAbsoluteMinute(Math.round(timedPlanInterval(plan).end))
      return `${momentText(plan.date, plan.startTime)}–${momentText(end.date, minutesToTime(end.minute), plan.date)}`
    },
    /** Of a timed Do. */
    doText: ({ date: day, startTime, endDate, endTime }: RuzaRecord) =>
      `${momentText(day, startTime)}–${momentText(endDate ?? day, endTime, day)}`,
  }
}

export type CheckTexts = ReturnType<typeof useCheckTexts>
