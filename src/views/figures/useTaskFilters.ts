import { useCallback, useEffect, useMemo } from 'react'
import { jsonSlice, type SharedSetter, useSharedState } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { filterByTags } from '../../lib/tags'
import { type Task, type TaskLists, tasksOn } from '../../tasks'
import { filterInbox, type InboxFilters, tagsInUse, withNewTags } from './taskFilters'

interface FiltersInput extends InboxFilters, Omit<TaskLists, 'recycleBin'> {
  selectedDate: Date
  /** The date of the application's clock. */
  today: string
  selectedTags: string[]
  setSelectedTags: SharedSetter<string[]>
}

/** The same list as long as its words are the same. */
function useSameWords(words: string[]): string[] {
  const text = words.join(' ')
  return useMemo(() => text.split(' ').filter(Boolean), [text])
}

const filterNames = [
  'inboxPriorityFilter',
  'hideCompletedInbox',
  'hideProjectTasksInbox',
  'hideStandaloneTasksInbox',
  'inboxTagFilter',
  'inboxProjectFilter',
  'goalsProjectsEnabled',
  'isVisibleForUser',
] as const satisfies (keyof InboxFilters)[]

/** The tags in use, and what the filters leave of the day and the inbox. */
export function useTaskFilters(input: FiltersInput) {
  const { tasks, unscheduledTasks, recurringTasks, selectedDate, today, selectedTags, setSelectedTags } = input
  const date = toDateKey(selectedDate)

  const tags = useMemo(
    () => tagsInUse({ tasks, unscheduledTasks, recurringTasks }),
    [tasks, unscheduledTasks, recurringTasks],
  )
  const allTags = useSameWords(tags.allTags)
  const filterableTags = useSameWords(tags.filterableTags)

  const [, setKnownTags] = useSharedState<string[]>([])
  useEffect(() => {
    // Until the lists are loaded there are no tags, and those already known have to stay known.
    if (!allTags.length) return
    setSelectedTags(selected => withNewTags(selected, setKnownTags.now(), allTags))
    setKnownTags(allTags)
  }, [allTags, setSelectedTags, setKnownTags])

  const todayTasks = useMemo(() => tasksOn(date, tasks), [tasks, date])
  const incompleteTodayTasks = useMemo(
    () => tasksOn(today, tasks).filter(task => !task.completed && !task.imported && !task.isExample),
    [tasks, today],
  )
  const filteredTodayTasks = useMemo(() => filterByTags(todayTasks, selectedTags), [todayTasks, selectedTags])
  const filteredUnscheduledTasks = useMemo(
    () => filterInbox(unscheduledTasks, input),
    [unscheduledTasks, ...filterNames.map(name => input[name])],
  )

  return {
    todayTasks,
    allTags,
    filterableTags,
    incompleteTodayTasks,
    filterByTags: useCallback(<Item extends Task>(items: Item[]) => filterByTags(items, selectedTags), [selectedTags]),
    filteredTodayTasks,
    filteredUnscheduledTasks,
    slices: [jsonSlice('dar-adarave-known-tags', setKnownTags, { deviceOnly: true })],
  }
}
