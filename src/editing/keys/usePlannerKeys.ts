/*
 * Gathers state and actions from the app, feature and sync contexts and hands them to keyTable,
 * which returns the keys. Some actions pass through unchanged. Others are wrapped here because a
 * phone and a desktop need different steps, or because a feature may be off.
 */
import { mayAskAi } from '../../ai'
import { useAppContext, useFeatureContext, useSyncContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { keyTable, type PlannerKey } from './keyTable'

/** The keys that work now. */
export function usePlannerKeys(): PlannerKey[] {
  const app = useAppContext()
  const feature = useFeatureContext()
  const { setShowBackupMenu, setShowIntentActivityLog } = useSyncContext()
  // Needs the AI permission and at least one frame that is both enabled and owned. An enabled
  // frame that fails ownedBy doesn't count, and with no frames `some` gives false, so
  // openReschedule becomes null.
  const canReschedule =
    mayAskAi(feature.aiConfig, 'aiReschedule') &&
    feature.gtdFrames.some(frame => frame.enabled && feature.ownedBy(frame))
  return keyTable({
    performUndo: app.performUndo,
    performRedo: app.performRedo,
    toggleSpotlight: app.toggleSpotlight,
    toggleShortcutHelp: app.toggleShortcutHelp,
    openNewTaskForm: app.openNewTaskForm,
    openNewInboxTask: app.openNewInboxTask,
    setDarkMode: app.setDarkMode,
    // On a phone the settings are a tab, so the view goes back to 'main' and the opener is cleared
    // along with the switch to it.
    openSettings() {
      if (!app.isMobile) return app.setShowSettings(true)
      app.setMobileSettingsView('main')
      app.setSettingsOpener(null)
      app.setMobileActiveTab('settings')
    },
    toggleBackupMenu: () => setShowBackupMenu(isOpen => !isOpen),
    toggleIntentLog: () => setShowIntentActivityLog(isOpen => !isOpen),
    goalsProjectsEnabled: feature.goalsProjectsEnabled,
    // A second press leads back to 'calendar' only on the desktop; on a phone it stays on the
    // goals tab.
    toggleGoals() {
      if (app.isMobile) app.setMobileActiveTab('goals')
      else feature.setDesktopSpace(space => (space === 'goals' ? 'calendar' : 'goals'))
    },
    openDayDial: () => feature.setShowDayDial(true),
    openRoutines: feature.openRoutines,
    openHabits: feature.openHabits,
    openBucketList: () => app.setShowBucketList(true),
    openVoiceInput: feature.openVoiceInput,
    openReschedule: canReschedule ? feature.openReschedule : null,
    // A window that has become narrow shows no such space.
    goalsSpaceKeys: feature.desktopSpace === 'goals' && !app.isMobile ? (feature.goalsSpaceKeys ?? 'coming') : null,
    startFocus() {
      if (feature.focusModeAvailable) feature.enterFocusMode()
    },
    goToToday: app.goToToday,
    changeDate: app.changeDate,
    setSelectedDate: app.setSelectedDate,
    setShowMonthView: app.setShowMonthView,
    setViewedMonth: app.setViewedMonth,
    isMobile: app.isMobile,
    tabletActiveTab: app.tabletActiveTab,
    setTabletActiveTab: app.setTabletActiveTab,
    setShowMobileTagFilter: app.setShowMobileTagFilter,
    monthViewActive: app.monthViewActive,
    // The date is asked for when the key is pressed, not while rendering.
    openMonthDaySheet: () => app.setMonthSheetRequest(toDateKey(app.setSelectedDate.now())),
    canShowViewCycler: app.canShowViewCycler,
    schedOnlyCycler: app.schedOnlyCycler,
    effectiveViewMode: app.effectiveViewMode,
    hiddenViews: app.hiddenViews,
    setViewMode: app.setViewMode,
  })
}
