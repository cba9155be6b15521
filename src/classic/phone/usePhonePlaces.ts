/*
 * Turns the requests of buttons into moves on the phone: switching tabs, opening dialogs or
 * entering focus. Both ways to the timeline share one helper, which brings up its tab and sets the
 * date before an hour or an item is sought there.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { revealTask } from '../../editing'
import { toDateKey } from '../../lib/civilDate'
import type { Places } from '../places'

/** The timeline comes to rest first: today's leads to now by itself. */
const settleMs = 150

/** On a phone, everything has its tab. */
export function usePhonePlaces(): Places {
  const { goToDate, scrollToHour, mobileViewMode } = useAppContext()
  const { mobileActiveTab, setMobileActiveTab, setMobileSettingsView, setSettingsOpener } = useAppContext()
  const { showGoal, openHabits, openRoutines, enterFocusMode, enterHyperZelvoMode } = useFeatureContext()
  const { setFramesModalTab, openReschedule } = useFeatureContext()
  function openDate(date: string) {
    setMobileActiveTab('timeline')
    goToDate(date)
  }
  return {
    goToMoment(date, startTime) {
      openDate(date)
      // The lists begin at their top.
      if (startTime && mobileViewMode === 'grid') setTimeout(() => scrollToHour(startTime, true), settleMs)
    },
    goToTask({ id, date, deadline }) {
      // An item without a date is sought on its deadline, and one with neither on today.
      openDate(date ?? deadline ?? toDateKey(new Date()))
      revealTask(id)
    },
    openHabits,
    openRoutines,
    openSmartSchedule() {
      setFramesModalTab('schedule')
      // This is still the tab of the current render, although the switch to settings follows
      // below. Any tab but the inbox is noted as 'tolvane'.
      setSettingsOpener(mobileActiveTab === 'inbox' ? 'inbox' : 'tolvane')
      setMobileSettingsView('frames')
      setMobileActiveTab('settings')
    },
    openReschedule,
    goToGoal: showGoal,
    startFocus: () => enterFocusMode(),
    goToSession(projectId, date, isUpcoming) {
      if (isUpcoming) setMobileActiveTab('goals')
      else enterHyperZelvoMode(projectId, date)
    },
  }
}
