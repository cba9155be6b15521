import { gutterHourLabel } from '../grid/hourLabels'
import type { HourSpan } from '../grid/timeGeometry'

// The hours that the week view shows, and the toggles for those that it hides.

const wholeHour = (value: unknown, lowest: number, highest: number, otherwise: number) =>
  typeof value === 'number' && Number.isFinite(value)
    ? Math.min(Math.max(lowest, Math.trunc(value)), highest)
    : otherwise

/** The chosen hours, at least one; or the whole day. */
export function hourWindow({ startHour, endHour }: Partial<HourSpan>, showAll = false) {
  const start = showAll ? 0 : wholeHour(startHour, 0, 23, 0)
  const end = showAll ? 24 : wholeHour(endHour, start + 1, 24, 24)
  return { startHour: start, endHour: end, visibleHours: end - start }
}

interface TimedItem {
  startTime?: string | null
  isAllDay?: boolean
}

/** How many items begin before and after the shown hours. */
export function hiddenTaskCounts(items: TimedItem[], { startHour, endHour }: HourSpan) {
  const hours = items.flatMap(({ isAllDay, startTime }) =>
    isAllDay || !startTime ? [] : Number.parseInt(startTime, 10),
  )
  return {
    above: hours.filter(hour => hour < startHour).length,
    below: hours.filter(hour => hour >= startHour && hour >= endHour).length,
  }
}

/** Whether an hour's row of the gutter has a toggle, and at which end. */
export function hiddenHoursTogglePlacement(hour: number, { startHour, endHour }: HourSpan): 'top' | 'bottom' | null {
  if (startHour > 0 && hour === startHour) return 'top'
  return endHour < 24 && hour === endHour - 1 ? 'bottom' : null
}

export function hiddenHoursToggleLabel(hour: number, use24HourClock: boolean): string {
  const { text, suffix } = gutterHourLabel(hour, use24HourClock)
  return text + suffix
}
