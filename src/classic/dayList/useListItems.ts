/*
 * Collects what the selected date holds from the app's contexts, runs it through the builders for
 * timed and all-day items, and adds where the present minute lies on that date. The lists are
 * built in one memo that depends on the date, the getters, the routines and the sessions. The
 * clock is kept out of it, so a new minute by itself is no reason to rebuild them.
 */
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { minuteOfDay, toDateKey } from '../../lib/civilDate'
import { endMinuteOf, type TodayRoutine } from '../../routines'
import type { Task } from '../../tasks'
import { useFocusSessions } from '../../views'
import { buildAllDayItems, buildListItems, taskItem } from './listItems'

/**
 * One shared array: a new one on each render would change the memo's dependencies and rebuild the
 * lists every time.
 */
const noRoutines: TodayRoutine[] = []

/** Everything that the selected date holds, and where on it the clock is. */
export function useListItems() {
  const { selectedDate, thisMinute, getTasksForDate, getDeadlineTasksForDate, isOfShownProject } = useAppContext()
  const { getFrameInstancesForDate, listEndOfDayTime } = useAppContext()
  const { routinesEnabled, todayRoutines } = useFeatureContext()
  const date = toDateKey(selectedDate)
  const today = toDateKey(thisMinute)
  const isToday = date === today
  const sessions = useFocusSessions(date)
  const routines = routinesEnabled && isToday ? todayRoutines : noRoutines
  const lists = useMemo(() => {
    const tasks = getTasksForDate(date).filter(isOfShownProject)
    const deadlineTasks = getDeadlineTasksForDate(date).filter(isOfShownProject)
    const frames = getFrameInstancesForDate(date)
    // Compares by identity, so it counts on both calls of getTasksForDate handing out the same
    // task objects.
    const isHidden = (task: Task) => !task.isExample && !tasks.includes(task)
    return {
      /** Tasks that a filter keeps off the list. */
      hidden: getTasksForDate(date, false).filter(isHidden).map(taskItem),
      allDayItems: buildAllDayItems({ tasks, deadlineTasks, routines }),
      items: buildListItems({ tasks, frames, routines, sessions }),
    }
  }, [date, getTasksForDate, getDeadlineTasksForDate, isOfShownProject, getFrameInstancesForDate, routines, sessions])
  return {
    ...lists,
    date,
    now: isToday ? minuteOfDay(thisMinute) : null,
    isDayOver: date < today,
    endOfDay: listEndOfDayTime,
    endOfDayMinute: endMinuteOf(listEndOfDayTime),
  }
}
