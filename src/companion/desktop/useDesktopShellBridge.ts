/*
 * Links the main window to the desktop shell in both directions. Outwards it builds the day's
 * snapshot and the current task from the planner and pushes them with the timers, the badge and
 * the reminders whenever one of their parts changes. Inwards it subscribes to commands, background
 * actions and navigation requests and hands them to their handlers. Nothing is pushed before the
 * data is loaded, nor from the tray window, and on clean-up an empty day replaces the last one.
 */
import { useEffect, useMemo } from 'react'
import { presentPlaces } from '../../classic'
import { followDeepLink, useCommands, useWatched, useWatchedPart, type Watchable } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { desktopBridge, isDesktopShell } from '../../platform/bridges'
import { readText } from '../../platform/localStore'
import { isTrayWindow } from '../../platform/trayWindow'
import type { ActiveReminder } from '../../reminders'
import { type PhaseClock, secondsLeft } from '../../routines'
import { type BackgroundPlanner, handleBackgroundAction } from './backgroundActions'
import { buildDayStateSnapshot, type DayStateInput, findCurrentTask } from './dayState'
import { type CommandPlanner, handleShellCommand } from './shellCommands'
import { focusState, sessionState, type TimerStateInput, trayFocus } from './timerState'
import { handleTrayNavigation, type TrayWays } from './trayNavigation'

type Managers = Pick<TrayWays, 'openHabits' | 'openRoutines' | 'openReschedule'>

interface CompanionInput
  extends Omit<DayStateInput, 'now'>,
    BackgroundPlanner,
    TimerStateInput,
    CommandPlanner,
    Managers {
  /**
   * Both clocks are needed whole here: the countdown reads `seenAt` and `timer`, the commands use
   * `setLengths`.
   */
  focusClock: PhaseClock
  hzClock: PhaseClock
  dataLoaded: boolean
  currentTime: Date
  setSelectedDate(date: Date): void
  showGoal(id: string): void
  setShowDayDial(isOpen: false): void
  setFramesModalTab(tab: 'schedule'): void
  setShowFramesModal(isOpen: true): void
  activeReminders: Watchable<ActiveReminder[]>
}

/**
 * These are the snapshot's memo dependencies. The type check catches a wrong name but not a
 * forgotten one: a new field of `DayStateInput` must be added here, or its changes leave an old
 * snapshot in place. `now` is absent because `currentTime` stands for it.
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

/**
 * Changes to these push the state anew. `projects` is not among them because it already renews the
 * snapshot.
 */
const timerStateNames = [
  'focusModeAvailable',
  'focusPage',
  'focusClock',
  'focusBlockTasks',
  'hzSession',
  'hzClock',
  'hzTasks',
] as const satisfies (keyof TimerStateInput)[]

/** Whoever signs out leaves no plans in the shell's menus. */
const nothingPlanned = {
  todayAgenda: [],
  tasks: [],
  unscheduledTasks: [],
  expandedRecurringTasks: [],
  todayRoutines: [],
  habitsEnabled: false,
  goalsProjectsEnabled: false,
  focusModeAvailable: false,
  focusPage: null,
  focusBlockTasks: [],
  hzSession: null,
}

const useSecondsLeft = ({ timer, seenAt }: PhaseClock, isWanted: boolean) =>
  useWatchedPart(seenAt, moment => (isWanted && timer ? secondsLeft(timer, moment) : 0))

/** The calm layout has no hours to scroll to. Its other places are dialogs, which stand above every layout. */
const calmPlaces = (planner: CompanionInput): TrayWays => ({
  goToMoment(date) {
    // The overview is opened first, then the day is chosen in it. The start time is not used.
    followDeepLink('tolvane://overview')
    planner.setSelectedDate(dayAtNoon(date))
  },
  openHabits: planner.openHabits,
  openRoutines: planner.openRoutines,
  openSmartSchedule() {
    // The tab is set before the dialog opens, so that it opens on the schedule.
    planner.setFramesModalTab('schedule')
    planner.setShowFramesModal(true)
  },
  openReschedule: planner.openReschedule,
  goToGoal: planner.showGoal,
  startFocus: () => planner.enterFocusMode(),
  goToSession: (projectId, date) => planner.enterHyperZelvoMode(projectId, date),
})

/** Keeps the desktop shell informed of the day, and does what it and the tray window ask for. */
export function useDesktopShellBridge(planner: CompanionInput): void {
  const { dataLoaded, currentTime } = planner
  const activeReminders = useWatched(planner.activeReminders)
  // Earlier the day would look empty, and what the tray has changed would be lost to the stored lists.
  const isReady = dataLoaded && isDesktopShell()
  // The tray window shares the shell but must not push, or two windows would report the day.
  const isMain = isReady && !isTrayWindow()

  // The dependencies are single fields, not `planner` itself, so a new planner object with the
  // same contents does not rebuild the day.
  const snapshot = useMemo(
    () => (isMain ? buildDayStateSnapshot({ ...planner, now: currentTime }) : null),
    [isMain, currentTime, ...dayStateNames.map(name => planner[name])],
  )
  const currentTask = useMemo(
    () => (isMain ? findCurrentTask({ ...planner, now: currentTime }) : null),
    [isMain, currentTime, planner.todayAgenda, planner.projects, planner.goalsProjectsEnabled],
  )

  // A running timer draws nothing but this component, and the snapshot stays.
  const focusSeconds = useSecondsLeft(planner.focusClock, isMain)
  // Stays 0 without a timer or outside the main window, so no ticking value renders the component
  // there.
  const sessionSeconds = useSecondsLeft(planner.hzClock, isMain)

  const { pushDayState, empty, onCommand, onBackgroundAction, onTrayNavigate } = useCommands({
    pushDayState() {
      // The snapshot is null unless this is the ready main window, so a request for state goes
      // unanswered elsewhere.
      if (!snapshot) return
      desktopBridge()?.setBadgeCount?.(snapshot.badgeCount)
      // `hz` is taken out so that the open session can be added beside its scheduled list. The
      // timers join only here, which spares rebuilding the snapshot each second.
      const { hz, ...day } = snapshot.payload
      const focus = focusState(planner, focusSeconds)
      desktopBridge()?.pushState?.({ ...day, focus, hz: { ...hz, active: sessionState(planner, sessionSeconds) } })
    },
    empty() {
      if (!isMain) return
      // The empty values come after the planner's and so override them. Habits, goals and projects
      // need no empty lists, since their switches are off and the builder then gives none.
      const nothing = { ...planner, ...nothingPlanned, now: currentTime }
      const { payload, badgeCount } = buildDayStateSnapshot(nothing)
      desktopBridge()?.setBadgeCount?.(badgeCount)
      desktopBridge()?.pushState?.({ ...payload, focus: focusState(nothing, 0), hz: { ...payload.hz, active: null } })
      desktopBridge()?.pushFocusState?.(trayFocus(nothing, 0))
      desktopBridge()?.pushCurrentTask?.(null)
      desktopBridge()?.pushReminders?.([])
    },
    onCommand: (command: unknown) => handleShellCommand(command, planner),
    onBackgroundAction: (action: unknown) => handleBackgroundAction(action, planner),
    onTrayNavigate(request: unknown) {
      // It would cover what is asked for.
      planner.setShowDayDial(false)
      handleTrayNavigation(request, presentPlaces() ?? calmPlaces(planner))
    },
  })

  // `empty` is returned, not called: it runs as the clean-up, when the component goes away or
  // `empty` itself changes.
  useEffect(() => empty, [empty])
  useEffect(() => {
    // This waits for `isReady` rather than `isMain`, so the tray window listens for commands too.
    if (isReady) return desktopBridge()?.onCommand?.(onCommand)
  }, [isReady, onCommand])

  useEffect(() => {
    // Outside the main window the bridge is undefined, so each optional call below is skipped.
    const bridge = isMain ? desktopBridge() : undefined
    const ends = [
      bridge?.onRequestState?.(pushDayState),
      bridge?.onBackgroundAction?.(onBackgroundAction),
      bridge?.onTrayNavigate?.(onTrayNavigate),
    ]
    // A hotkey is handed to the shell only if one is stored.
    const [trayHotkey, windowHotkey] = [readText('tl-tray-hotkey'), readText('tl-main-window-hotkey')]
    if (trayHotkey) bridge?.setGlobalHotkey?.(trayHotkey)
    if (windowHotkey) bridge?.setMainWindowHotkey?.(windowHotkey)
    return () => {
      for (const end of ends) end?.()
    }
  }, [isMain, pushDayState, onBackgroundAction, onTrayNavigate])

  // The name list is constant, which keeps the dependency array at one length, as React requires.
  const timerParts = [focusSeconds, sessionSeconds, ...timerStateNames.map(name => planner[name])]
  useEffect(pushDayState, [snapshot, pushDayState, ...timerParts])
  useEffect(() => {
    // The tray gets its own smaller message, so a tick of the project session does not send it
    // again.
    if (isMain) desktopBridge()?.pushFocusState?.(trayFocus(planner, focusSeconds))
  }, [isMain, focusSeconds, planner.focusPage, planner.focusClock])
  useEffect(() => {
    if (isMain) desktopBridge()?.pushCurrentTask?.(currentTask)
  }, [isMain, currentTask])
  useEffect(() => {
    if (isMain) desktopBridge()?.pushReminders?.(activeReminders)
  }, [isMain, activeReminders])
}
