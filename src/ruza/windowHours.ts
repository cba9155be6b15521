import { toMinutesLoose } from '../lib/civilDate'
import type { DayWindow } from '../lib/dayWindow'

interface Hours {
  startHour: number
  endHour: number
}

export const allHours: Hours = { startHour: 0, endHour: 24 }

/** The whole hours in which the user means the day to lie; null when these are all. */
export function hoursOfWindow(dayWindow: DayWindow | null): Hours | null {
  const startHour = Math.floor((toMinutesLoose(dayWindow?.start) ?? 0) / 60)
  const endHour = Math.min(24, Math.ceil((toMinutesLoose(dayWindow?.stop) ?? 1440) / 60))
  return endHour <= startHour || endHour - startHour === 24 ? null : { startHour, endHour }
}
