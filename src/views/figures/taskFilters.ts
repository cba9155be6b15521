import { listFilter } from '../../lib/longLists'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { allTags } from '../../lib/tags'
import { extractTags } from '../../lib/titleText'
import { isMainInboxTask, type RecurringTask, type Task, type TaskLists, type VisibilityTest } from '../../tasks'

// Which tasks the inbox shows, and which tags the timelines.

export interface InboxFilters {
  inboxPriorityFilter: number
  hideCompletedInbox: boolean
  hideProjectTasksInbox: boolean
  hideStandaloneTasksInbox: boolean
  inboxTagFilter: string[]
  inboxProjectFilter: string[]
  goalsProjectsEnabled: boolean
  /** A task of any other project is listed nowhere else, so it counts as one without. */
  shownProjectIds: ReadonlySet<unknown>
  isVisibleForUser: VisibilityTest
}

/** The inbox as it is listed: open before done, then by priority. Some tasks are shown whatever their kind. */
export function filterInbox(
  unscheduledTasks: Task[],
  filters: InboxFilters,
  isShownAnyway: (task: Task) => boolean = () => false,
): Task[] {
  const { inboxPriorityFilter, hideCompletedInbox, inboxTagFilter, inboxProjectFilter, isVisibleForUser } = filters

  function isInProjectFilter({ projectId }: Task): boolean {
    if (!filters.goalsProjectsEnabled) return true
    if (inboxProjectFilter.length) return projectId !== undefined && inboxProjectFilter.includes(projectId)
    return filters.shownProjectIds.has(projectId) ? !filters.hideProjectTasksInbox : !filters.hideStandaloneTasksInbox
  }

  const isWanted = (task: Task) =>
    isInProjectFilter(task) &&
    (task.priority ?? 0) >= inboxPriorityFilter &&
    (!inboxTagFilter.length || extractTags(task.title).some(tag => inboxTagFilter.includes(tag)))

  return unscheduledTasks
    .filter(
      task =>
        isMainInboxTask(task) &&
        !task.archived &&
        isVisibleForUser(task) &&
        !(task.completed && (task.deadline || hideCompletedInbox)) &&
        (isWanted(task) || isShownAnyway(task)),
    )
    .sort(
      (a, b) => Number(a.completed ?? false) - Number(b.completed ?? false) || (b.priority ?? 0) - (a.priority ?? 0),
    )
}

/** Tags that come into use are shown until the user hides them; `known` are those in use when this was last asked. */
export function withNewTags(selected: string[], known: string[], inUse: string[]): string[] {
  const added = inUse.filter(tag => !known.includes(tag) && !selected.includes(tag))
  return added.length ? [...selected, ...added] : selected
}

const unscheduledTags = oncePerRecord((unscheduledTasks: Task[]) => ({
  inbox: allTags(unscheduledTasks.filter(isMainInboxTask)),
  bucket: allTags(unscheduledTasks.filter(task => !isMainInboxTask(task))),
}))

const sorted = (...lists: string[][]) => [...new Set(lists.flat())].sort()

/** Makes the function that leaves out what the user doesn't see. Of a series, a single day may be theirs. */
export function visibleLists(isVisibleForUser: VisibilityTest) {
  const [ofTasks, ofInbox] = [listFilter<Task>(isVisibleForUser), listFilter<Task>(isVisibleForUser)]
  const hasOwnDay = ({ exceptions }: RecurringTask) =>
    Object.values(exceptions ?? {}).some(day => day.assignedUserSyncIds && isVisibleForUser(day))
  return ({ tasks, unscheduledTasks, recurringTasks }: Omit<TaskLists, 'recycleBin'>) => ({
    tasks: ofTasks(tasks),
    unscheduledTasks: ofInbox(unscheduledTasks),
    recurringTasks: recurringTasks.filter(template => isVisibleForUser(template) || hasOwnDay(template)),
  })
}

/** The tags of everything, and those without what only the bucket list holds. */
export function tagsInUse({ tasks, unscheduledTasks, recurringTasks }: Omit<TaskLists, 'recycleBin'>) {
  const { inbox, bucket } = unscheduledTags(unscheduledTasks)
  const filterableTags = sorted(allTags(tasks, recurringTasks), inbox)
  return { allTags: sorted(filterableTags, bucket), filterableTags }
}
