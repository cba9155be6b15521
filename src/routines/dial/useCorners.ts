/*
 * Turns the corner settings into what the dial shows there, with one result for each setting and
 * in the same order. Tasks, projects and habits come from the two contexts, and the counting is
 * left to helpers. A corner is null when it is unset, of an unknown kind, switched off, or names
 * something that is not found.
 */
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import { type Complication, doneSummary } from './complications'
import { alignedMinutesByProject, projectTaskProgress } from './projectMinutes'

/** What stands in the corners on a date. What names something deleted stays set, and shows nothing. */
export function useCorners(date: string, dayTasks: Task[], isToday: boolean): (Complication | null)[] {
  const { tasks, unscheduledTasks, filteredUnscheduledTasks, getDeadlineTasksForDate } = useAppContext()
  const {
    dialCorners,
    goalsProjectsEnabled,
    projects,
    habitsEnabled,
    activeHabits,
    getTodayHabitCount,
    isVisibleForUser,
  } = useFeatureContext()

  return useMemo(() => {
    const seenProjects = goalsProjectsEnabled ? projects.filter(isVisibleForUser) : []
    function complicationOf(value: string): Complication | null {
      // The group keeps all that follows the first colon, so "project:a:b" gives the id "a:b",
      // while "inbox" leaves the id undefined.
      const [kind, id] = value.split(/:(.*)/)
      const key = value
      switch (kind) {
        case 'inbox':
          return isToday ? { key, kind, items: filteredUnscheduledTasks.filter(task => !task.isExample) } : null
        case 'deadlines':
          return { key, kind, items: getDeadlineTasksForDate(date) }
        case 'done':
          return { key, kind, ...doneSummary(dayTasks) }
        case 'aligned':
          return goalsProjectsEnabled ? { key, kind, ...alignedMinutesByProject(dayTasks, seenProjects) } : null
        case 'project': {
          const project = seenProjects.find(other => other.id === id)
          // A project the user sees may hold tasks for others, and without this filter they would
          // enter the total and the remaining list.
          const shown = [...tasks, ...unscheduledTasks].filter(isVisibleForUser)
          return project ? { key, kind, project, ...projectTaskProgress(project, shown) } : null
        }
        case 'habit': {
          // The count is that of today, so on another date the corner stays empty.
          const habit = isToday && habitsEnabled ? activeHabits.find(other => other.id === id) : undefined
          return habit ? { key, kind, habit, count: getTodayHabitCount(habit.id) } : null
        }
        default:
          return null
      }
    }
    return dialCorners.map(value => (value ? complicationOf(value) : null))
  }, [
    dialCorners,
    date,
    dayTasks,
    isToday,
    tasks,
    unscheduledTasks,
    filteredUnscheduledTasks,
    getDeadlineTasksForDate,
    goalsProjectsEnabled,
    projects,
    habitsEnabled,
    activeHabits,
    getTodayHabitCount,
    isVisibleForUser,
  ])
}
