/*
 * Collects the routine state and one day's imported tasks, hands them to `resolveStartConflict`
 * and returns its answer without changing any list.
 */
import { useCommands } from '../core'
import { resolveStartConflict } from '../lib/busyTime'
import { toDateKey } from '../lib/civilDate'
import { allOnOwnClock } from './ownClock'
import type { TaskId } from './records'
import { tasksOn } from './taskIndex'
import type { TasksInput } from './tasksInput'

/** Keeps timed tasks clear of imported events and today's routines. The user's own tasks may overlap. */
export function useStartConflicts(input: TasksInput) {
  return useCommands({
    // The caller has to act on the answer: the task editor takes over `adjustedStartTime`, while
    // postponing gives up when `conflicted` is set.
    getAdjustedTimeForImportedConflicts(id: TaskId, startTime: string, duration: number | undefined, date: string) {
      const { todayRoutines: routines, routinesDate, routineCompletions, routinesEnabled, currentTime } = input
      const todayDate = toDateKey(currentTime)
      // `date` is the day being planned and can differ from `todayDate`, so both are passed.
      return resolveStartConflict({ routines, routinesDate, routineCompletions, routinesEnabled, todayDate }, date, {
        startTime,
        duration,
        excludeId: id,
        tasks: tasksOn(date, allOnOwnClock(input.listsNow().tasks)).filter(task => task.imported),
      })
    },
  })
}

export type StartConflicts = ReturnType<typeof useStartConflicts>
