/*
 * Searches the task lists and the daily notes for a query and returns the best hits in one ranked
 * list. Each item is reduced to a date key, matched against one pattern made from the query, and
 * put in a group by its source or its date. Daily notes come already matched from searchDailyNotes
 * and join the same list. Only then is everything sorted and cut to the limit.
 */
import { addDays, addMonthsClamped, toDateKey } from '../../lib/civilDate'
import { queryPattern } from '../../lib/queryPattern'
import type { DailyNotes, Task, TaskLists, VisibilityTest } from '../../tasks'
import { searchDailyNotes } from './searchDailyNotes'

/** In the order in which equally good hits stand. */
const sources = ['scheduled', 'event', 'inbox', 'recurring', 'deleted', 'archived', 'dailynote'] as const
export type SearchSource = (typeof sources)[number]

/**
 * The order here is the order on screen: byRank compares positions in this list.
 */
const groups = ['today', 'thisweek', 'future', 'nodate', 'past', 'deleted', 'archived'] as const
export type SearchGroup = (typeof groups)[number]

/** What a task, a series and a daily note have in common. */
type FoundItem = Pick<
  Task,
  | 'id'
  | 'title'
  | 'color'
  | 'nativeCalendarColor'
  | 'notes'
  | 'subtasks'
  | 'projectId'
  | 'bucketId'
  | 'assignedUserSyncIds'
>

export interface SearchResult {
  task: FoundItem
  source: SearchSource
  match: { field: 'title' | 'notes' | 'subtask' | 'dailynote'; text: string }
  /** "" for none. */
  date: string
  group: SearchGroup
}

interface SearchInput extends TaskLists {
  /** The events of the device's calendars. */
  nativeTasks: Task[]
  query: string
  dailyNotes: DailyNotes
  isVisibleForUser: VisibilityTest
  now: Date
}

const mostResults = 50

/** Whatever holds the query, by when it falls. */
export function searchEverything({ query, dailyNotes, isVisibleForUser, now, ...lists }: SearchInput): SearchResult[] {
  if (!query.trim()) return []
  const wanted = queryPattern(query.trim())
  const today = toDateKey(now)
  const weekEnd = addDays(today, 7)
  // A date key is kept when it equals this one: on 11 March 2026 that is 2024-03-11.
  const earliest = twoYearsBefore(now)

  // Date keys sort as text in the order of time, so plain comparison is enough. With today at
  // 2026-03-11, the 18th is still 'thisweek' and the 19th 'future'. Deleted and archived items go
  // by their source, whatever their date.
  const groupOf = (source: SearchSource, date: string): SearchGroup => {
    if (source === 'deleted' || source === 'archived') return source
    if (!date) return 'nodate'
    if (date <= today) return date === today ? 'today' : 'past'
    return date <= weekEnd ? 'thisweek' : 'future'
  }
  const resultOf = (task: FoundItem, source: SearchSource, match: SearchResult['match'], date = ''): SearchResult => ({
    task,
    source,
    match,
    date,
    group: groupOf(source, date),
  })
  const results: SearchResult[] = []
  // Adds the matching items of one list to the results. An item without a date passes the age
  // limit, and visibility is asked only for items that match.
  const search = <Item extends FoundItem>(
    items: Item[],
    sourceOf: (item: Item) => SearchSource,
    dateOf: (item: Item) => string | null | undefined,
  ) => {
    for (const item of items) {
      const date = dateOf(item) || ''
      if (date && date < earliest) continue
      const match = findMatch(item, wanted)
      if (!match || !isVisibleForUser(item)) continue
      results.push(resultOf(item, sourceOf(item), match, date))
    }
  }

  search(
    lists.tasks.filter(task => !task._native),
    () => 'scheduled',
    task => task.date,
  )
  search(
    lists.nativeTasks,
    () => 'event',
    task => task.date,
  )
  // The deadline serves as the date here, so an inbox task with one can stand under today or the
  // past instead of 'nodate'.
  search(
    lists.unscheduledTasks,
    task => (task.archived ? 'archived' : 'inbox'),
    task => task.deadline,
  )
  // A series falls on many days, so it gets no date: it stands in 'nodate' and never grows too
  // old.
  search(
    lists.recurringTasks,
    () => 'recurring',
    () => null,
  )
  search(
    lists.recycleBin,
    () => 'deleted',
    task => task.date,
  )
  // These bypass the inner search, and with it the age limit and the visibility test. The id is
  // made from the date, which is unique among the notes.
  for (const { date, title, line } of searchDailyNotes(dailyNotes, query.trim())) {
    const note = { id: `dailynote-${date}`, title, color: 'bg-indigo-500' }
    results.push(resultOf(note, 'dailynote', { field: 'dailynote', text: line }, date))
  }
  // Sorting has to come before the cut, or good hits from the later lists would be lost.
  return results.sort(byRank).slice(0, mostResults)
}

/** Where an item holds the query: in its title, else in its notes, else in a subtask. */
function findMatch({ title, notes, subtasks }: FoundItem, wanted: RegExp): SearchResult['match'] | null {
  // The same pattern tests many texts in turn, so it must not be global: test() would then start
  // where the last hit ended.
  const holds = (text: string | undefined) => text && wanted.test(text)
  if (holds(title)) return { field: 'title', text: title }
  if (notes && holds(notes)) return { field: 'notes', text: notes }
  const subtask = subtasks?.find(other => holds(other.title))
  return subtask ? { field: 'subtask', text: subtask.title } : null
}

/** A 29 February falls on 1 March. */
function twoYearsBefore(now: Date): string {
  // From 29 February 2028 the clamped month gives 2026-02-28, and the next line moves it to
  // 2026-03-01.
  const date = toDateKey(addMonthsClamped(now, -24))
  return now.getMonth() === 1 && now.getDate() === 29 ? addDays(date, 1) : date
}

/**
 * Each comparison decides only when those before it are equal: group, title hits first, source,
 * then date. Dates run forward, but backward in 'past', so 2026-03-10 stands before 2026-02-10.
 */
function byRank(one: SearchResult, other: SearchResult): number {
  const later = one.date < other.date ? -1 : Number(one.date > other.date)
  return (
    groups.indexOf(one.group) - groups.indexOf(other.group) ||
    Number(one.match.field !== 'title') - Number(other.match.field !== 'title') ||
    sources.indexOf(one.source) - sources.indexOf(other.source) ||
    (one.group === 'past' ? -later : later)
  )
}
