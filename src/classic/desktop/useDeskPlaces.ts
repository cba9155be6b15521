/*
 * Gives the shared set of navigation actions its desktop form, by handing most of them to the
 * contexts. Going to a moment also switches to the calendar space and, in views with hours,
 * scrolls once the date has had time to settle.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { isTaskDrawn, revealTask } from '../../editing'
import type { PlacedItem, Places } from '../places'

/** Until the view stands at the date. */
const settleMs = 150

/** Everything lies side by side: the calendar only has to turn to the right day. */
export function useDeskPlaces(): Places {
  const { goToDate, scrollToHour, tabletListView, effectiveViewMode } = useAppContext()
  const { setDesktopSpace, showGoal, openHabits, openRoutines, enterFocusMode, enterHyperZelvoMode } =
    useFeatureContext()
  const { setFramesModalTab, setShowFramesModal, openReschedule } = useFeatureContext()
  const showsHours = !tabletListView && effectiveViewMode !== 'sched' && effectiveViewMode !== 'month'
  return {
    goToMoment(date: string, startTime?: string | null) {
      setDesktopSpace('calendar')
      goToDate(date)
      if (startTime && showsHours) setTimeout(() => scrollToHour(startTime, true), settleMs)
    },
    goToTask({ id, date, deadline }: PlacedItem) {
      // A task without a date is looked for on its deadline. The calendar stays put if the task is
      // already drawn; with neither day, only the reveal is tried.
      const day = date ?? deadline
      if (day && !isTaskDrawn(id)) goToDate(day)
      revealTask(id)
    },
    openHabits,
    openRoutines,
    openSmartSchedule() {
      setFramesModalTab('schedule')
      setShowFramesModal(true)
    },
    openReschedule,
    goToGoal: showGoal,
    startFocus: () => enterFocusMode(),
    goToSession(projectId, date, isUpcoming) {
      // An upcoming session leads to the goals space; any other opens its project's session for
      // that date.
      if (isUpcoming) setDesktopSpace('goals')
      else enterHyperZelvoMode(projectId, date)
    },
  }
}
