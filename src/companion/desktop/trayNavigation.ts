/*
 * Carries a request for a place from the tray window to the main window. The tray side sends it
 * through the bridge; the main side looks up its action in a table and calls the matching method
 * of the places it was given. Those places are a parameter, so each layout can answer in its own
 * way.
 */
import type { Places } from '../../classic'
import { uncoverPage } from '../../core'
import { isMap } from '../../lib/isMap'
import { desktopBridge } from '../../platform/bridges'
import type { TaskId } from '../../tasks'

// How the tray window brings up a place in the main window.

type TrayRequest =
  | { action: 'goto-task'; taskId: TaskId; date?: string | null; startTime?: string | null }
  | { action: 'goto-date'; date: string; startTime?: string | null }
  | { action: 'habits' | 'routines' | 'schedule-inbox' | 'reschedule' }
  | { action: 'goals'; goalId: string }
  | { action: 'focus-mode' }
  | { action: 'hyperzelvo'; projectId: string; date: string }

/** The shell also brings the main window to the front: with a task's id alone, that is all. */
export const openMainAt = (request: TrayRequest) => desktopBridge()?.openMainAt?.(request)

/**
 * Everything is optional because a request arrives unchecked, so the answers test the fields they
 * need.
 */
interface Target {
  date?: string | null
  startTime?: string | null
  projectId?: string
  goalId?: string
}

export type TrayWays = Omit<Places, 'goToTask'>

function goToMoment({ date, startTime }: Target, places: TrayWays) {
  // A task request without a date stops here, before any page is uncovered.
  if (!date) return
  uncoverPage()
  places.goToMoment(date, startTime)
}

const answers = new Map<unknown, (request: Target, places: TrayWays) => unknown>([
  ['goto-task', goToMoment],
  ['goto-date', goToMoment],
  ['habits', (_request, places) => places.openHabits()],
  ['routines', (_request, places) => places.openRoutines()],
  ['schedule-inbox', (_request, places) => places.openSmartSchedule()],
  ['reschedule', (_request, places) => places.openReschedule()],
  ['goals', ({ goalId }, places) => goalId && places.goToGoal(goalId)],
  ['focus-mode', (_request, places) => places.startFocus()],
  [
    'hyperzelvo',
    ({ projectId, date }, places) => {
      if (projectId && date) places.goToSession(projectId, date, false)
    },
  ],
])

export function handleTrayNavigation(request: unknown, places: TrayWays): void {
  // A request with an unknown action has no answer and does nothing.
  if (isMap(request)) answers.get(request.action)?.(request, places)
}
