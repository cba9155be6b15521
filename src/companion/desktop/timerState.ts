/*
 * Shapes the two timers, focus mode and a project's session, into what the shell and the tray
 * window draw. Both go through the same clock shape, and the seconds left are passed in rather
 * than worked out here, so these functions give the same result for the same input.
 */
import type { Project } from '../../goals'
import { displayTitle } from '../../lib/titleText'
import type { TrayFocus } from '../../platform/bridges'
import { type PhaseClock, type ProjectSession, sessionItem } from '../../routines'
import type { Task } from '../../tasks'

// Focus mode and the open session of a project, as the desktop shell draws them each second.

type ShownClock = Pick<PhaseClock, 'timer' | 'lengths'>

export interface TimerStateInput {
  focusModeAvailable: boolean
  focusPage: 'settings' | 'timer' | 'stats' | null
  focusClock: ShownClock
  focusBlockTasks: Task[]
  hzSession: ProjectSession | null
  hzClock: ShownClock
  hzTasks: Task[]
  projects: Project[]
}

/**
 * Without a timer the clock reads as a work phase with no cycles. A timer whose `endsAt` is null
 * exists but does not count as running.
 */
function clockState({ timer, lengths }: ShownClock, secondsRemaining: number) {
  return {
    phase: timer?.phase ?? 'work',
    secondsRemaining,
    running: timer !== null && timer.endsAt !== null,
    cycleCount: timer?.cycleCount ?? 0,
    workMinutes: lengths.work,
    breakMinutes: lengths.shortBreak,
    longBreakMinutes: lengths.longBreak,
  }
}

function nextTask(tasks: Task[]) {
  const next = tasks.find(task => !task.completed)
  return next ? { id: next.id, title: displayTitle(next.title) } : null
}

/**
 * Focus mode is active here on any of its pages, the settings and the stats included.
 */
export const focusState = (input: TimerStateInput, secondsLeft: number) => ({
  available: input.focusModeAvailable,
  active: input.focusPage !== null,
  setup: input.focusPage === 'settings',
  showStats: input.focusPage === 'stats',
  ...clockState(input.focusClock, secondsLeft),
  nextFocusTask: nextTask(input.focusBlockTasks),
})

export function sessionState({ hzSession, hzClock, hzTasks, projects }: TimerStateInput, secondsLeft: number) {
  if (!hzSession) return null
  const { projectId, date, page } = hzSession
  const project = projects.find(({ id }) => id === projectId)
  // The two flags just complete the argument: only title and colour are read from the item. If the
  // project is no longer in the list, the fallbacks below stand in.
  const item = project && sessionItem({ project, date, isCompleted: false, isOverdue: false })
  return {
    projectId,
    title: item?.title ?? '',
    colorHex: item?.colorHex ?? '#4f46e5',
    setup: page === 'settings',
    completed: page === 'completed',
    ...clockState(hzClock, secondsLeft),
    nextTask: nextTask(hzTasks),
  }
}

/** What the tray window shows of it. */
export function trayFocus({ focusPage, focusClock }: TimerStateInput, secondsLeft: number): TrayFocus {
  const { phase, running, cycleCount } = clockState(focusClock, secondsLeft)
  // Narrower than in `focusState`: the tray sees focus as active on the timer page alone.
  return { active: focusPage === 'timer', phase, secondsRemaining: secondsLeft, running, cycleCount }
}
