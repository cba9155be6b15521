/*
 * Derives the tags in use, the tasks of the chosen day and the inbox from the lists and the user's
 * filters, and remembers which tags were known before. Tags new to the known ones join the
 * selection in an effect, after which the known ones are replaced. A task that is added but
 * filtered out gets its id noted, and the filters let it pass until one of them changes. Much here
 * depends on arrays keeping their identity, since they decide when effects and memos run again.
 */
import { useCallback, useEffect, useLayoutEffect, useMemo } from 'react'
import { jsonSlice, type SharedSetter, useCommands, useSharedState } from '../../core'
import type { Goal, Project } from '../../goals'
import { toDateKey } from '../../lib/civilDate'
import { filterByTags } from '../../lib/tags'
import { type RecurringTask, type Task, type TaskId, type TaskLists, tasksOn } from '../../tasks'
import { filterInbox, type InboxFilters, tagsInUse, visibleLists, withNewTags } from './taskFilters'

/**
 * The set of shown projects is left out because the hook works it out itself from projects and
 * goals.
 */
type InboxInput = Omit<InboxFilters, 'shownProjectIds'>

interface FiltersInput extends InboxInput, Omit<TaskLists, 'recycleBin'> {
  projects: Project[]
  goals: Goal[]
  selectedDate: Date
  /** The date of the application's clock. */
  today: string
  selectedTags: string[]
  setSelectedTags: SharedSetter<string[]>
  projectFilter: string | null
}

/** The same list as long as its words are the same. */
function useSameWords(words: string[]): string[] {
  // A line break can separate the words as long as none contains one. An empty list gives one
  // empty word, which the filter removes.
  const text = words.join('\n')
  return useMemo(() => text.split('\n').filter(Boolean), [text])
}

/** The inbox follows only these filters. As a record, the list doesn't compile when one is missing. */
const filterNames = Object.keys({
  inboxPriorityFilter: true,
  hideCompletedInbox: true,
  hideProjectTasksInbox: true,
  hideStandaloneTasksInbox: true,
  inboxTagFilter: true,
  inboxProjectFilter: true,
  goalsProjectsEnabled: true,
  isVisibleForUser: true,
} satisfies Record<keyof InboxInput, true>) as (keyof InboxInput)[]

/**
 * A single array, so that resetting what is already empty sets the same value.
 */
const noIds: TaskId[] = []

/** A new task that the filters hide would seem lost: it is shown until they change. */
function useShownAnyway(filters: unknown[]) {
  const [ids, setIds] = useSharedState(noIds)
  // A layout effect, so the exceptions are gone before the changed filters are painted. The
  // filters are spread to be compared one by one; their number has to stay the same from render to
  // render.
  useLayoutEffect(() => setIds(noIds), [setIds, ...filters])
  // An id may also be that of a series: then the tasks made from it are shown.
  return {
    isShownAnyway: useCallback(
      (task: Task) => ids.some(id => id === task.id || id === task.recurringTemplateId),
      [ids],
    ),
    // Adds to the earlier ids, so several new tasks can be shown at the same time.
    showAnyway: (id: TaskId) => setIds(shown => [...shown, id]),
  }
}

/** The tags in use, and what the filters leave of the day and the inbox. */
export function useTaskFilters(input: FiltersInput) {
  const { tasks, unscheduledTasks, recurringTasks, selectedDate, today } = input
  const { selectedTags, setSelectedTags, projectFilter } = input
  const date = toDateKey(selectedDate)

  const { isVisibleForUser } = input
  // Kept while the visibility stays the same; a new function at each render would gather the tags
  // anew each time.
  const seen = useMemo(() => visibleLists(isVisibleForUser), [isVisibleForUser])
  const tags = useMemo(
    () => tagsInUse(seen({ tasks, unscheduledTasks, recurringTasks })),
    [seen, tasks, unscheduledTasks, recurringTasks],
  )
  // Editing a task makes new arrays, mostly with the same tags. Keeping the old one spares the
  // effect below.
  const allTags = useSameWords(tags.allTags)
  const filterableTags = useSameWords(tags.filterableTags)

  const [knownTags, setKnownTags] = useSharedState<string[]>([])
  useEffect(() => {
    // Until the lists are loaded there are no tags, and those already known have to stay known.
    if (!allTags.length) return
    // The selection has to come first: once the known tags are replaced, none would count as new.
    // They are read with now() because the effect doesn't depend on them and could hold an older
    // value.
    setSelectedTags(selected => withNewTags(selected, setKnownTags.now(), allTags))
    // The same tags again are nothing to store.
    setKnownTags(known => (String(known) === String(allTags) ? known : allTags))
  }, [allTags, setSelectedTags, setKnownTags])

  const hiddenGoals = input.goals
    .filter(goal => goal.status === 'archived' || !isVisibleForUser(goal))
    .map(({ id }) => id)
  // A project also disappears with its goal, even if it is active itself.
  const shownProjects = input.projects.filter(
    project =>
      project.status !== 'archived' && isVisibleForUser(project) && !hiddenGoals.includes(project.goalId ?? ''),
  )
  const projectIds = useSameWords(shownProjects.map(({ id }) => id))
  const shownProjectIds = useMemo(() => new Set(projectIds), [projectIds])
  // The values in the fixed order of filterNames, for use as dependencies.
  const inboxFilters = filterNames.map(name => input[name])
  // The hidden tags stand for the selection here. With home and work known and home selected, work
  // is hidden; when garden joins both lists, that is still so. A new task that brings a new tag
  // therefore doesn't end its own exception.
  const hiddenTags = useSameWords(knownTags.filter(tag => !selectedTags.includes(tag)))
  const { isShownAnyway, showAnyway } = useShownAnyway([hiddenTags, projectFilter, ...inboxFilters])
  // Other views get this function as filterByTags, so the exceptions hold for them too.
  const filterDay = useCallback(
    <Item extends Task>(items: Item[]) => filterByTags(items, selectedTags, isShownAnyway),
    [selectedTags, isShownAnyway],
  )
  const isOfShownProject = useCallback(
    (task: Task) => !projectFilter || task.projectId === projectFilter || isShownAnyway(task),
    [projectFilter, isShownAnyway],
  )
  const commands = useCommands({
    showAdded(added: Task | RecurringTask) {
      // Tries the task as a list of one with the same functions that make the lists. If any of the
      // three turns it away, its id is noted.
      const isShown =
        [filterDay([added]), filterInbox([added], { ...input, shownProjectIds })].every(shown => shown.length) &&
        isOfShownProject(added)
      if (!isShown) showAnyway(added.id)
    },
  })

  const todayTasks = useMemo(() => tasksOn(date, tasks), [tasks, date])
  // Follows the clock, not the chosen day, and ignores the tag filter.
  const incompleteTodayTasks = useMemo(
    () => tasksOn(today, tasks).filter(task => !task.completed && !task.imported && !task.isExample),
    [tasks, today],
  )
  const filteredTodayTasks = useMemo(() => filterDay(todayTasks), [todayTasks, filterDay])
  // `input` is a new object at each render, so the single filters are the dependencies instead.
  const filteredUnscheduledTasks = useMemo(
    () => filterInbox(unscheduledTasks, { ...input, shownProjectIds }, isShownAnyway),
    [unscheduledTasks, isShownAnyway, shownProjectIds, ...inboxFilters],
  )

  return {
    todayTasks,
    allTags,
    filterableTags,
    incompleteTodayTasks,
    filterByTags: filterDay,
    isOfShownProject,
    ...commands,
    filteredTodayTasks,
    filteredUnscheduledTasks,
    slices: [jsonSlice('dar-adarave-known-tags', setKnownTags, { deviceOnly: true })],
  }
}
