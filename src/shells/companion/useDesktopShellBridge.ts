/*
 * Links the planner with the desktop shell in both directions. Outward, a memoised snapshot of the
 * day, the current task and the active reminders are pushed whenever they change. Inward,
 * commands, background actions and navigation requests are passed to handlers that act on the
 * planner. Apart from the command listener, all of this belongs to the main window alone, so a
 * tray window neither pushes state nor answers requests for it.
 */
import { useEffect, useMemo } from 'react'
import { useCommands } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { desktopBridge, isDesktopShell } from '../../platform/bridges'
import { readText } from '../../platform/localStore'
import { isTrayWindow } from '../../platform/trayWindow'
import type { ActiveReminder } from '../../reminders'
import { presentPlaces } from '../places'
import { type BackgroundPlanner, handleBackgroundAction, type ReminderActions } from './backgroundActions'
import { buildDayStateSnapshot, type DayStateInput, findCurrentTask } from './dayState'
import { handleShellCommand } from './shellCommands'
import { handleTrayNavigation } from './trayNavigation'

/**
 * The clock comes in as `currentTime` and is handed on as `now`, which is why `now` is left out
 * here.
 */
interface CompanionInput extends Omit<DayStateInput, 'now'>, BackgroundPlanner, ReminderActions {
  dataLoaded: boolean
  currentTime: Date
  setSelectedDate(date: Date): void
  activeReminders: ActiveReminder[]
}

/**
 * These fields decide when the snapshot is built anew. `satisfies` rejects a name that does not
 * exist but does not notice a missing one, so a field that the snapshot starts to read must be
 * added here by hand. The list is constant, which keeps the dependency array of the memo at one
 * length, as React requires.
 */
const dayStateNames = [
  'todayAgenda',
  'tasks',
  'unscheduledTasks',
  'expandedRecurringTasks',
  'isVisibleForUser',
  'use24HourClock',
  'habitsEnabled',
  'activeHabits',
  'getTodayHabitCount',
  'todayRoutines',
  'routineCompletions',
  'goalsProjectsEnabled',
  'goals',
  'projects',
] as const satisfies (keyof DayStateInput)[]

/** Keeps the desktop shell informed of the day, and does what it and the tray window ask for. */
export function useDesktopShellBridge(planner: CompanionInput): void {
  const { dataLoaded, currentTime, activeReminders } = planner
  // Earlier the day would look empty, and what the tray has changed would be lost to the stored lists.
  const isReady = dataLoaded && isDesktopShell()
  const isMain = isReady && !isTrayWindow()

  const snapshot = useMemo(
    () => (isMain ? buildDayStateSnapshot({ ...planner, now: currentTime }) : null),
    [isMain, currentTime, ...dayStateNames.map(name => planner[name])],
  )
  const currentTask = useMemo(
    () => (isMain ? findCurrentTask({ ...planner, now: currentTime }) : null),
    [isMain, currentTime, planner.todayAgenda, planner.projects, planner.goalsProjectsEnabled],
  )

  // Outside the main window the snapshot is null, and the push ends before it reaches the bridge.
  const { pushDayState, onCommand, onBackgroundAction, onTrayNavigate } = useCommands({
    pushDayState() {
      if (!snapshot) return
      desktopBridge()?.setBadgeCount?.(snapshot.badgeCount)
      desktopBridge()?.pushState?.(snapshot.payload)
    },
    onCommand: (command: unknown) => handleShellCommand(command, planner),
    onBackgroundAction: (action: unknown) => handleBackgroundAction(action, planner),
    onTrayNavigate(request: unknown) {
      // The default layout has no hours to scroll to, and its goals lie open.
      const byDate = { goToMoment: (date: string) => planner.setSelectedDate(dayAtNoon(date)), goToGoal() {} }
      handleTrayNavigation(request, presentPlaces() ?? byDate)
    },
  })

  // What the bridge returns from the registration becomes the cleanup of the effect, so a changed
  // handler replaces the former one.
  useEffect(() => {
    if (isReady) return desktopBridge()?.onCommand?.(onCommand)
  }, [isReady, onCommand])

  useEffect(() => {
    const bridge = isMain ? desktopBridge() : undefined
    // Without a bridge, or where it lacks one of these methods, the entry is undefined and the
    // cleanup skips it.
    const ends = [
      bridge?.onRequestState?.(pushDayState),
      bridge?.onBackgroundAction?.(onBackgroundAction),
      bridge?.onTrayNavigate?.(onTrayNavigate),
    ]
    const [trayHotkey, windowHotkey] = [readText('tl-tray-hotkey'), readText('tl-main-window-hotkey')]
    if (trayHotkey) bridge?.setGlobalHotkey?.(trayHotkey)
    if (windowHotkey) bridge?.setMainWindowHotkey?.(windowHotkey)
    return () => {
      for (const end of ends) end?.()
    }
  }, [isMain, pushDayState, onBackgroundAction, onTrayNavigate])

  useEffect(pushDayState, [snapshot, pushDayState])
  useEffect(() => {
    if (isMain) desktopBridge()?.pushCurrentTask?.(currentTask)
  }, [isMain, currentTask])
  useEffect(() => {
    if (isMain) desktopBridge()?.pushReminders?.(activeReminders)
  }, [isMain, activeReminders])
}
