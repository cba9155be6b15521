/*
 * Takes a chosen search result to the place where it is shown. The source decides the way: the
 * view is switched first, then whatever may cover it is closed, and last the item is revealed by
 * its id. Bucket items and deleted ones open a list of their own instead. If an item is missed
 * when it should be revealed, it is looked up again and handed to showAdded.
 */
import { uncoverPage, useCommands } from '../../core'
import type { DesktopSpace } from '../../goals'
import {
  dateToShow,
  locateTask,
  type RecurringOccurrence,
  type RecurringTask,
  recurringOccurrence,
  type Task,
  type TaskId,
  type TaskLists,
} from '../../tasks'
import { revealTask, useMissedTask } from '../revealTask'
import type { SearchResult } from './searchEverything'
import type { FoundDay } from './typedDay'

interface SearchJumpInput {
  recurringTasks: RecurringTask[]
  goToDate(date: string): void
  setDesktopSpace(space: DesktopSpace): void
  setMobileActiveTab(tab: 'timeline' | 'inbox'): void
  setTabletActiveTab(tab: 'inbox'): void
  setInboxProjectFilter(projectIds: string[]): void
  setInboxArchivedExpanded(isOpen: boolean): void
  setShowMobileRecycleBin(isOpen: boolean): void
  setShowBucketList(isOpen: boolean): void
  setDuzaruzProjectId(id: null): void
  openMobileEditTask(task: RecurringOccurrence): void
  listsNow(): TaskLists
  showAdded(task: Task): void
}

/** The day that stands for a whole series; its start, when no view shows any of its days. */
export const occurrenceToShow = (series: RecurringTask, now: Date) =>
  recurringOccurrence(series, dateToShow(series, now) ?? series.recurrence.startDate)

/** Leads from a search result to where the item is shown. */
export function useSearchJump(planner: SearchJumpInput, openDailyNote: (date: string) => void) {
  // The filters may hide it: like a new task, it is then shown until they change.
  useMissedTask(id => {
    // Looked up in the lists as they are at that moment. An item that is gone or deleted by then
    // is left alone.
    const found = locateTask(id, planner.listsNow())
    if (found && found.where !== 'deleted') planner.showAdded(found.task)
  })

  /** They may lie beneath what was searched from. */
  function uncoverViews() {
    planner.setDuzaruzProjectId(null)
    planner.setShowBucketList(false)
    uncoverPage()
  }

  function reveal(id: TaskId) {
    uncoverViews()
    revealTask(id)
  }

  // Without a date the calendar stays on the day it shows. Without an id nothing is uncovered, so
  // a caller that needs that has to do it itself.
  function showDay(date: string, id?: TaskId) {
    planner.setDesktopSpace('calendar')
    planner.setMobileActiveTab('timeline')
    if (date) planner.goToDate(date)
    if (id !== undefined) reveal(id)
  }

  return useCommands({
    handleSpotlightSelect(found: FoundDay | Pick<SearchResult, 'task' | 'source' | 'date'>) {
      if (found.source === 'day') {
        showDay(found.date)
        return uncoverViews()
      }
      const { task, source, date } = found
      switch (source) {
        case 'scheduled':
        case 'event':
          return showDay(date, task.id)
        case 'recurring': {
          // The result carries only the common fields, not the recurrence, so the series is
          // fetched by its id. If it is gone, nothing happens.
          const series = planner.recurringTasks.find(({ id }) => id === task.id)
          if (!series) return
          const now = new Date()
          const occurrence = occurrenceToShow(series, now)
          // What is revealed is the occurrence by its own id, not the series.
          if (dateToShow(series, now)) return showDay(occurrence.date, occurrence.id)
          // Nowhere else could it be changed or deleted.
          return planner.openMobileEditTask(occurrence)
        }
        case 'dailynote':
          showDay(date)
          return openDailyNote(date)
        case 'inbox':
        case 'archived':
          // Calls revealTask directly, because reveal would close the bucket list that was just
          // opened.
          if (task.bucketId) {
            planner.setDuzaruzProjectId(null)
            planner.setShowBucketList(true)
            return revealTask(task.id)
          }
          if (source === 'archived') planner.setInboxArchivedExpanded(true)
          planner.setDesktopSpace('calendar')
          planner.setMobileActiveTab('inbox')
          planner.setTabletActiveTab('inbox')
          // Narrowed to the task's own project, or emptied, so that a filter set earlier does not
          // hide the task.
          planner.setInboxProjectFilter(task.projectId ? [task.projectId] : [])
          return reveal(task.id)
        case 'deleted':
          planner.setDuzaruzProjectId(null)
          planner.setShowMobileRecycleBin(true)
          // The prefix sets the entry in the bin apart from a task with the same id elsewhere.
          return revealTask(`bin-${task.id}`)
      }
    },
  })
}
