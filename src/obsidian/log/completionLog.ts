/*
 * Compares two versions of the planner's lists, picks what was completed between them and turns
 * each find into an operation that appends one line to a daily note. Candidates come from
 * `detectCompletionLogCandidates`; `buildCompletionLogEntry` then settles date, path and text for
 * one of them. No state is kept here, and carrying out the operation is left to the caller. Lists
 * are compared by object identity, so a changed task has to be a new object: one altered in place
 * goes unnoticed.
 */
import { isValidCivilDate, minuteOfDay, minutesToTime } from '../../lib/civilDate'
import { collapseSpaces, stripTagWords, writtenTags } from '../../lib/titleText'
import { formerIds, priorities, type RecurringTask, type Task, type VisibilityTest, visibleDaysOf } from '../../tasks'
import { dailyNotePath } from '../../vaultText/grammar/datePatterns'
import { onOneLine } from '../../vaultText/grammar/taskLines'
import type { NoteOperation } from '../../vaultText/notes/applyNoteOperation'

// Each completed task leaves a line in the note of its day, which stays when the task is opened again.

export interface CompletionLogCandidate {
  title: string
  completedAt: string | null
  projectId: Task['projectId'] | null
  priority: number
  deadline: string | null
  recurring: boolean
  /** The day of a series, whenever it was done. */
  bucketOverride: string | null
}

/**
 * A date alone doesn't pass, as it has no time to show. Only the shape is checked, not whether
 * such a moment exists.
 */
const isStamp = (stamp: string | null): stamp is string => /^\d{4}-\d\d-\d\dT\d\d:\d\d/.test(stamp ?? '')

/** As it was on the user's clock. */
function clockOf(stamp: string): string {
  // A stamp with an offset, such as 2026-03-04T09:15:00+01:00, already holds the clock time, so
  // 09:15 is cut out. One that ends in Z has to be converted; if it is no real moment, the empty
  // answer drops out of the line.
  if (!/z$/i.test(stamp)) return stamp.slice(11, 16)
  const moment = new Date(stamp)
  return Number.isNaN(moment.getTime()) ? '' : minutesToTime(minuteOfDay(moment))
}

interface LogLine extends Omit<CompletionLogCandidate, 'projectId' | 'bucketOverride'> {
  fallbackDate: string | null
  projectName?: string | null
}

export function formatCompletionLogLine(line: LogLine): string {
  const { completedAt, fallbackDate, projectName, priority, deadline, recurring } = line
  const title = onOneLine(line.title).trim()
  // Null, zero and empty text give an empty piece, which the filter below removes together with
  // its space.
  const field = (name: string, value: string | number | null | undefined) => (value ? `[${name}:: ${value}]` : '')
  return [
    '- ✅',
    isStamp(completedAt) ? clockOf(completedAt) : '',
    collapseSpaces(stripTagWords(title)) || title,
    field('completion', completedAt ?? fallbackDate),
    field('project', projectName && onOneLine(projectName).trim()),
    field('priority', priorities[priority]?.value),
    field('due', isValidCivilDate(deadline) ? deadline : null),
    recurring ? '[recurring:: true]' : '',
    ...writtenTags(title).map(tag => `#${tag}`),
  ]
    .filter(Boolean)
    .join(' ')
}

/** The local day on which it was done. */
export const completionLogDate = (completedAt: string | null, today: string) =>
  isValidCivilDate(completedAt?.slice(0, 10)) ? (completedAt as string).slice(0, 10) : today

interface LogSettings {
  dailyNotesPath?: string
  dailyNotePattern?: string
  completionLogHeading?: string
  dailyNoteTemplate: string
  today: string
  /** The project's name, or a link to its note. */
  projectReference(id: Task['projectId'] | null): string | null
}

export function buildCompletionLogEntry(candidate: CompletionLogCandidate, settings: LogSettings): NoteOperation {
  // A day of a series goes into the note of that day, even when it was ticked later. The same date
  // serves as fallback, so a line without a stamp still says when.
  const date = candidate.bucketOverride ?? completionLogDate(candidate.completedAt, settings.today)
  const projectName = settings.projectReference(candidate.projectId)
  return {
    type: 'completion_log_append',
    date,
    path: dailyNotePath(settings.dailyNotesPath ?? '', date, settings.dailyNotePattern),
    heading: settings.completionLogHeading?.trim() || '## Completed',
    template: settings.dailyNoteTemplate,
    entry: formatCompletionLogLine({ ...candidate, projectName, fallbackDate: date }),
  }
}

export interface LoggedLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
}

const ofTask = ({ title, completedAt, projectId, priority, deadline }: Task): CompletionLogCandidate => ({
  title,
  completedAt: completedAt ?? null,
  projectId: projectId ?? null,
  priority: priority ?? 0,
  deadline: deadline ?? null,
  recurring: false,
  bucketOverride: null,
})

/**
 * Stamps of a series are kept by date. A day without one gets null, and its line shows the date
 * but no time.
 */
const ofDay = (
  { title, projectId, completedDatesTimestamps }: RecurringTask,
  date: string,
): CompletionLogCandidate => ({
  title,
  completedAt: completedDatesTimestamps?.[date] ?? null,
  projectId: projectId ?? null,
  priority: 0,
  deadline: null,
  recurring: true,
  bucketOverride: date,
})

/** What differs between two versions of a list, without looking into what both have in common. */
function changedPart<Item>(before: Item[], after: Item[]): [Item[], Item[]] {
  // Cuts off the equal beginning and the equal end: from [a, b] to [a, x, b] leaves [] and [x].
  let start = 0
  while (start < before.length && start < after.length && before[start] === after[start]) start++
  let end = 0
  const isSameEnd = () => before.at(-1 - end) === after.at(-1 - end)
  // Subtracting `start` keeps the two ends from overlapping. From [a] to [a, a] the limit is 0, so
  // the added item remains; without it, that item would be counted away as part of the end.
  while (end < Math.min(before.length, after.length) - start && isSameEnd()) end++
  return [before.slice(start, before.length - end), after.slice(start, after.length - end)]
}

/** What this user sees of all that was completed between two moments. A task may have moved between day and inbox. */
export function detectCompletionLogCandidates(
  before: LoggedLists,
  after: LoggedLists,
  isVisibleForUser: VisibilityTest,
): CompletionLogCandidate[] {
  const parts = [changedPart(before.tasks, after.tasks), changedPart(before.unscheduledTasks, after.unscheduledTasks)]
  // Ids from both lists are gathered before anything is judged, so a task open in the inbox is
  // recognised when it turns up completed in the day. One that was completed before isn't in the
  // set and isn't logged twice.
  const wasOpen = new Set(parts.flatMap(([had]) => had.filter(task => !task.completed).map(({ id }) => id)))
  // A task whose id has changed is still found by a former one. One that appears already completed
  // matches nothing and is left out.
  const completed = parts.flatMap(([, has]) =>
    has.filter(
      task => task.completed && [task.id, ...formerIds(task)].some(id => wasOpen.has(id)) && isVisibleForUser(task),
    ),
  )

  const days = after.recurringTasks.flatMap((series, index) => {
    // The same index is tried first, and the search by id is needed only when series were added,
    // removed or reordered.
    const same = before.recurringTasks[index]
    if (same === series) return []
    const earlier = same?.id === series.id ? same : before.recurringTasks.find(({ id }) => id === series.id)
    // A series that wasn't there before has nothing to compare with; otherwise all its past days
    // would be logged at once.
    if (!earlier) return []
    const done = new Set(earlier.completedDates)
    const isVisible = visibleDaysOf(series, isVisibleForUser)
    // A day that was unticked adds nothing. Visibility is asked for each date, as a single day can
    // have other people than its series.
    const added = (series.completedDates ?? []).filter(date => !done.has(date) && isVisible(date))
    return added.map(date => ofDay(series, date))
  })
  return [...completed.map(ofTask), ...days]
}
