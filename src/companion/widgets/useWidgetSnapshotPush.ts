/*
 * Builds a snapshot of the planner after a change and sends it to the phone shell if it says
 * anything new. The coming days cost more to build, so they are memoized apart from what changes
 * with the clock. An effect starts the push through a timer, and the push sets another timer for
 * the end of the countdown. Effect and farewell share one fingerprint of what was last pushed.
 * When the planner goes, a snapshot without plans replaces the last one.
 */
import { useEffect, useMemo, useState } from 'react'
import { useCommands } from '../../core'
import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { lazily } from '../../lib/lazily'
import { routinesForDate } from '../../lib/routineItems'
import { isNativeShell, phoneBridge } from '../../platform/bridges'
import { readWeatherCoords } from '../../routines'
import { useDragState } from '../../views'
import { computeWidgetProjectedDays, openDeadlinesOn, type WidgetPlanner } from './dayProjection'
import { readDeviceFacts } from './deviceFacts'
import { buildMonthWindow } from './monthWindow'
import { capWidgetSnapshot, compareWidgetFingerprint, type WidgetFingerprint } from './snapshotText'
import { buildWidgetSnapshot, type ComingDays } from './widgetSnapshot'

interface PushInput extends WidgetPlanner {
  dataLoaded: boolean
  currentTime: Date
  /** The weather's arrival tells of a new place. */
  weather: unknown
}

/** What the coming days are made of. The clock is not among it. */
const lastingNames = [
  'language',
  'weekStartDay',
  'tasks',
  'unscheduledTasks',
  'isVisibleForUser',
  'getTasksForDate',
  'getFrameInstancesForDate',
  'getDayWindow',
  'goalsProjectsEnabled',
  'goals',
  'projects',
  'routinesEnabled',
  'routinesDate',
  'todayRoutines',
  'routineCompletions',
  'weather',
] as const satisfies (keyof PushInput)[]

/**
 * A change in one of these calls for another push, but leaves the coming days as they were built.
 */
const todayNames = [
  'currentTime',
  'todayAgenda',
  'zelvoAhead',
  'use24HourClock',
  'listEndOfDayTime',
  'liveActivityEnabled',
  'habitsEnabled',
  'activeHabits',
  'getTodayHabitCount',
] as const satisfies (keyof PushInput)[]

/**
 * Puts the next look past the end of the countdown, so that the following item is found.
 */
const countdownSlackMs = 2000
/**
 * A longer countdown is looked at in between; each push then sets the next wait.
 */
const longestWaitMs = 6 * 3_600_000

/**
 * Takes noon of the date, not the current time, so the result does not depend on the hour.
 * Routines are given for today alone.
 */
function buildComingDays(today: string, planner: WidgetPlanner): ComingDays {
  const noon = dayAtNoon(today)
  return {
    days: computeWidgetProjectedDays(noon, planner, readWeatherCoords()),
    monthWindow: buildMonthWindow({
      today: noon,
      weekStartDay: planner.weekStartDay,
      tasksForDate: date => planner.getTasksForDate(date, false),
      deadlinesForDate: date => openDeadlinesOn(date, planner),
      routinesForDate: date => (planner.routinesEnabled && date === today ? routinesForDate(planner, date) : []),
    }),
  }
}

/** What the phone shows once the planner is gone from the page: whoever signs out leaves no plans on the home screen. */
const withoutPlans = (planner: PushInput): PushInput => ({
  ...planner,
  tasks: [],
  unscheduledTasks: [],
  todayAgenda: [],
  todayRoutines: [],
  habitsEnabled: false,
  goalsProjectsEnabled: false,
  // The lookups have to be emptied along with the lists, since the coming days are read through
  // them.
  getTasksForDate: () => [],
  getOverdueTasks: () => [],
  getFrameInstancesForDate: () => [],
  zelvoAhead: {
    ...planner.zelvoAhead,
    taskCount: 0,
    eventCount: 0,
    deadlineCount: 0,
    firstStartTime: null,
    committedMinutes: 0,
    isEmpty: true,
  },
})

/** Keeps the phone's widgets and its live activity in step with the planner. */
export function useWidgetSnapshotPush(planner: PushInput): void {
  const isResizing = useDragState(state => state.isResizing)
  // While an edge is being dragged nothing is pushed; the effect runs again once the drag ends.
  const isActive = planner.dataLoaded && isNativeShell() && !isResizing
  const today = toDateKey(planner.currentTime)
  // One object for the life of the hook: writing to it causes no render. `pushed` is null until
  // the first snapshot goes out.
  const [memory] = useState((): { pushed: WidgetFingerprint | null } => ({ pushed: null }))
  // Keeps its identity while the date and the values named above stay the same, so a tick of the
  // clock does not replace it.
  const comingDays = useMemo(
    () => lazily(() => buildComingDays(today, planner)),
    [today, ...lastingNames.map(name => planner[name])],
  )

  function tell(shown: PushInput, coming: ComingDays) {
    const now = new Date()
    const snapshot = buildWidgetSnapshot(shown, now, readDeviceFacts(toDateKey(now)), coming)
    // Compared before `reloadWidgets` is added, since that flag follows from the comparison. The
    // fingerprint is stored before the call, so a snapshot that the shell refuses is not sent
    // again unchanged.
    const { push: isNew, reload, fingerprint } = compareWidgetFingerprint(snapshot, memory.pushed)
    if (isNew) {
      memory.pushed = fingerprint
      try {
        phoneBridge()?.updateWidgetSnapshot?.(capWidgetSnapshot({ ...snapshot, reloadWidgets: reload }).json)
      } catch {
        // The widgets keep what they have.
      }
    }
    return { snapshot, now }
  }

  const { empty } = useCommands({
    empty() {
      const nothing = withoutPlans(planner)
      // Without an earlier push there is nothing to take back from the phone.
      if (memory.pushed) tell(nothing, buildComingDays(today, nothing))
    },
  })
  // `empty` is returned as the cleanup, so it runs on unmount and not when the effect starts.
  useEffect(() => empty, [empty])

  useEffect(() => {
    if (!isActive || !phoneBridge()?.updateWidgetSnapshot) return
    function push() {
      const { snapshot, now } = tell(planner, comingDays())
      // With nothing up next the result is negative, and no further timer is set.
      const countdownMs = (snapshot.daySummary.upNext?.countdownEndMs ?? 0) - now.getTime()
      if (countdownMs > 0) timer = setTimeout(push, Math.min(countdownMs + countdownSlackMs, longestWaitMs))
    }
    // The page shows a change before the widgets hear of it.
    let timer = setTimeout(push)
    // `push` writes its next timer into the same variable, so this stops whichever is pending.
    return () => clearTimeout(timer)
  }, [isActive, comingDays, memory, ...todayNames.map(name => planner[name])])
}
