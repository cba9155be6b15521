import { useAppContext, useFeatureContext } from '../../core'
import { revealTask } from '../../editing'
import type { PlacedItem, Places } from '../places'

/** Until the view stands at the date. */
const settleMs = 150

/** Everything lies side by side: the calendar only has to turn to the right day. */
export function useDeskPlaces(): Places {
  const { goToDate, scrollToHour } = useAppContext()
  const { setDesktopSpace } = useFeatureContext()
  return {
    goToMoment(date: string, startTime?: string | null) {
      setDesktopSpace('calendar')
      goToDate(date)
      if (startTime) setTimeout(() => scrollToHour(startTime, true), settleMs)
    },
    goToTask({ id, date, deadline }: PlacedItem) {
      const day = date ?? deadline
      if (day && !document.querySelector(`[data-task-id="${CSS.escape(String(id))}"]`)) goToDate(day)
      revealTask(id)
    },
  }
}
