import { useAppContext } from '../../core'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import type { Task } from '../../tasks'

/** When a card's task begins and ends: on a timeline only its place shows that. */
export function useSpokenTime() {
  const { formatTime } = useAppContext()
  return ({ startTime, duration, isAllDay }: Task) => {
    if (!startTime || isAllDay) return undefined
    const end = timeToMinutes(startTime) + (duration ?? 0)
    return `${formatTime(startTime)} – ${formatTime(minutesToTime(end % 1440))}`
  }
}
