import { useCallback } from 'react'
import { toDateKey } from '../../lib/civilDate'
import type { RecurringTask, Task } from '../../tasks'
import { overlapPairsOn } from './laneLayout'

interface OverlapInput {
  /** The tasks of the selected date. */
  todayTasks: Task[]
  recurringTasks: RecurringTask[]
  selectedDate: Date
}

/** The items of the selected date that overlap, worked out when somebody asks. */
export function useOverlapConflicts({ todayTasks: tasks, recurringTasks, selectedDate }: OverlapInput) {
  const date = toDateKey(selectedDate)
  return {
    checkConflicts: useCallback(() => overlapPairsOn(date, { tasks, recurringTasks }), [date, tasks, recurringTasks]),
  }
}
