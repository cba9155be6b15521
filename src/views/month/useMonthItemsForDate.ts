/*
 * Joins three sources from the two contexts into one list of month items for a given date. The
 * function it returns stays the same until one of its sources changes, so it can serve as a
 * dependency elsewhere.
 */
import { useCallback } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { routineItemId, routinesForDate } from '../../lib/routineItems'
import type { MonthItem } from './monthCellLayout'

/** A function that gives what the month shows on a date: tasks and events, routines, deadlines. */
export function useMonthItemsForDate(): (date: string) => MonthItem[] {
  const { getDayDisplayForDate, getDeadlineTasksForDate } = useAppContext()
  const { routinesEnabled, todayRoutines, routinesDate, routineCompletions } = useFeatureContext()
  return useCallback(
    date => {
      const routines = routinesEnabled ? routinesForDate({ todayRoutines, routinesDate, routineCompletions }, date) : []
      // The order is fixed: the day's own items, then routines, then deadlines. Deadline ids get a
      // prefix, deadline-7 for task 7, so the entry doesn't share an id with the task itself.
      return [
        ...getDayDisplayForDate(date).filter(task => !task.isExample),
        ...routines.map(routine => ({ ...routine, id: routineItemId(routine.id), kind: 'routine' as const })),
        ...getDeadlineTasksForDate(date).map(({ id, completed }) => ({
          id: `deadline-${id}`,
          kind: 'deadline' as const,
          completed,
        })),
      ]
    },
    [getDayDisplayForDate, getDeadlineTasksForDate, routinesEnabled, todayRoutines, routinesDate, routineCompletions],
  )
}
