import { useCommands } from '../core'
import { resolveStartConflict } from '../lib/busyTime'
import { toDateKey } from '../lib/civilDate'
import type { TaskId } from './records'
import { tasksOn } from './taskIndex'
import type { TasksInput } from './tasksInput'

/** Keeps timed tasks clear of imported events and today's routines. The user's own tasks may overlap. */
export function useStartConflicts({ setTasks, routineState, currentTime }: TasksInput) {
  return useCommands({
    getAdjustedTimeForImportedConflicts(id: TaskId, startTime: string, duration: number | undefined, date: string) {
      const { todayRoutines, ...routines } = routineState
      return resolveStartConflict({ ...routines, routines: todayRoutines, todayDate: toDateKey(currentTime) }, date, {
        startTime,
        duration,
        excludeId: id,
        tasks: tasksOn(date, setTasks.now()).filter(task => task.imported),
      })
    },
  })
}

export type StartConflicts = ReturnType<typeof useStartConflicts>
