/*
 * Gathers what a schedule view needs: its days, the overdue tasks, the filters with their choices
 * and presets, and the display switches. Data runs one way, from span to dates to full days to
 * filtered days, and empty days are dropped last. The filters are state of each use of the hook,
 * while the switches go through stored flags. The result is one flat object that components take
 * whole.
 */
import { useMemo, useState } from 'react'
import { useAppContext, useClockOn, useCommands, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { useStoredFlag } from '../preferences'
import { isFilterActive, noFilters } from './scheduleFilters'
import {
  type DateSpan,
  datesOfSpan,
  filterChoices,
  filterDays,
  inDayOrder,
  overdueTasks,
  scheduleDateSpan,
} from './scheduleModel'
import { useFilterPresets } from './useFilterPresets'

export const daysPerStep = 14

/** A list of days with its own filters: from the selected date on, or over the given dates. */
export function useScheduleList(dateRange?: DateSpan) {
  const app = useAppContext()
  const { selectedDate, today, schedDaysShown, setSchedDaysShown, getTasksForDate, getDeadlineTasksForDate } = app
  const { isVisibleForUser, routinesEnabled, todayRoutines } = useFeatureContext()
  const [filters, setFilters] = useState(noFilters)
  const [showEmptyDays, toggleEmptyDays] = useStoredFlag('dar-adarave-sched-show-empty')
  const [nextInstanceOnly, toggleNextInstanceOnly] = useStoredFlag('dar-adarave-sched-next-instance-only')
  const [hideCompleted, toggleHideCompleted] = useStoredFlag('dar-adarave-sched-hide-completed')
  const [hidePastEvents, toggleHidePastEvents] = useStoredFlag('dar-adarave-sched-hide-past-events')

  // A given range wins. Otherwise 14 days from 2026-03-11 end on 2026-03-24, as the first day
  // counts. Taking out the two strings keeps the memo below steady even if the range is a new
  // object on each render.
  const { from, to } = dateRange ?? scheduleDateSpan(toDateKey(selectedDate), schedDaysShown)
  const allDays = useMemo(
    () =>
      datesOfSpan({ from, to }).map(dateStr => ({
        dateStr,
        tasks: inDayOrder(getTasksForDate(dateStr, false)),
        deadlineTasks: getDeadlineTasksForDate(dateStr),
      })),
    [from, to, getTasksForDate, getDeadlineTasksForDate],
  )
  // Taken from the days before filtering; otherwise choosing one tag would remove the others from
  // the offer.
  const choices = useMemo(() => filterChoices(allDays), [allDays])
  // The time matters just for hiding past events, so null is passed while that switch is off.
  const now = useClockOn(hidePastEvents ? today : null)
  const days = filterDays(allDays, filters, { nextInstanceOnly, hideCompleted, hidePastEvents }, now)
  // Keeps today in the list when it has no tasks but does have routines.
  const hasRoutines = (dateStr: string) => dateStr === today && routinesEnabled && todayRoutines.length > 0

  return {
    visibleDays: days.filter(
      ({ dateStr, tasks, deadlineTasks }) =>
        dateRange || showEmptyDays || tasks.length > 0 || deadlineTasks.length > 0 || hasRoutines(dateStr),
    ),
    overdueTasks:
      dateRange && from !== today ? [] : overdueTasks({ tasks: app.tasks, from, today, filters, isVisibleForUser }),
    ...useCommands({ rescheduleToToday: (task: Task) => app.scheduleTaskAtNextSlot(task.id) }),
    // Has no effect on a list with a given range, whose end is fixed. The updater form lets two
    // quick presses add 28 days.
    showMoreDays: () => setSchedDaysShown(shown => shown + daysPerStep),
    filters,
    setFilters,
    filtersActive: isFilterActive(filters),
    ...choices,
    ...useFilterPresets(filters, setFilters),
    showEmptyDays,
    toggleEmptyDays,
    nextInstanceOnly,
    toggleNextInstanceOnly,
    hideCompleted,
    toggleHideCompleted,
    hidePastEvents,
    toggleHidePastEvents,
  }
}

export type Schedule = ReturnType<typeof useScheduleList>
