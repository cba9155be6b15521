import { jsonText, type MergeRules, mergeLists, mergeMaps, same } from '../core'
import { isMap } from '../lib/isMap'
import { isAsMade, recordStamp } from '../lib/mergeStamp'
import { mergeText } from '../lib/mergeText'
import { sameEntries } from '../lib/sameEntries'
import { isImport, laterImport, withoutLostGoals } from '../sync'
import { withEqualTaps } from './equalTaps'
import { joinTicks } from './joinTicks'
import { routineDayKeys, type SyncedKey, type SyncedPayload, syncedKeyType, syncedStorageKeys } from './syncedKeys'
import { idsInSeries, taskLists, withWordsInSeries, writtenFields } from './writtenWords'

// Joins what two devices have made of the state on which they last agreed.

const diaries: readonly SyncedKey[] = ['hush-journal-meta', 'hush-period-notes']
const tallies: readonly SyncedKey[] = ['dar-adarave-habit-logs', 'dar-adarave-focus-log', 'hush-focus-base']

/** For the user, these are one thing. */
const timeFields = ['date', 'startTime', 'isAllDay']

const isInstant = (value: unknown): value is string => typeof value === 'string' && /^\d{4}-\d\d-\d\dT\d/.test(value)
const isWrittenText = (key: SyncedKey, name: string) =>
  key === 'dar-adarave-daily-notes' || (diaries.includes(key) && name === 'text') || writtenFields.includes(name)
const isDeleted = (record: Record<string, unknown>) => Boolean(record.deletedAt || record.deleted)

/** One may have archived a task that the other has opened again. */
const withoutArchived = (task: unknown) =>
  isMap(task) && task.archived && task.completed === false ? { ...task, archived: false } : task

/** What a task's link tells of its item, both have heard from Todoist: the next import sets it right. */
const ofItem: MergeRules = { prefer: () => undefined, conflict: my => my }

/** Whether two changes of a record contradict each other, although each has changed other fields. */
function contradict(mine: unknown, theirs: unknown, base: unknown): boolean {
  if (!isMap(mine) || !isMap(theirs)) return false
  const before = isMap(base) ? base : {}
  const timesDiffer = (one: typeof mine, other: typeof mine) => timeFields.some(field => one[field] !== other[field])
  if (timesDiffer(mine, theirs) && timesDiffer(mine, before) && timesDiffer(theirs, before)) return true
  return isDeleted(mine) !== isDeleted(theirs) && !same(mine, before) && !same(theirs, before)
}

/** Which of both the user has edited, when the other has only heard from Todoist: that gives a task no new stamp. */
function editedSide(mine: unknown, theirs: unknown, base: unknown): 'mine' | 'theirs' | undefined {
  if (![mine, theirs, base].every(task => isMap(task) && task.todoist)) return undefined
  const [isMine, isTheirs] = [mine, theirs].map(task => recordStamp(task) !== recordStamp(base))
  return isMine === isTheirs ? undefined : isMine ? 'mine' : 'theirs'
}

const plans = ['dar-adarave-projects', 'dar-adarave-goals', 'dar-adarave-deleted-goal-ids'] as const

/** No screen shows a project whose goal is gone or in the archive: it goes on alone. */
export function withSeenProjects(joined: SyncedPayload): SyncedPayload {
  const [projects, goals, deletedGoalIds] = plans.map(key => JSON.parse(joined[key] ?? 'null'))
  const seen = withoutLostGoals({ projects, goals, deletedGoalIds }).projects
  return seen === projects ? joined : { ...joined, [plans[0]]: jsonText(seen) }
}

/** Null when both have changed the same thing, and not alike: that is for the user to decide. */
export function joinChanges(
  agreed: SyncedPayload,
  own: SyncedPayload,
  row: SyncedPayload,
  today: string,
): SyncedPayload | null {
  // Of what a side lacks altogether, it knows nothing.
  const [mine, theirs] = [
    { ...agreed, ...own },
    { ...agreed, ...row },
  ]
  const dayOf = (side: SyncedPayload) => side['dar-adarave-routines-date'] ?? ''
  if (dayOf(mine) !== dayOf(theirs)) {
    // A device on another date keeps its own. But who has slept since yesterday must not take today's from the others.
    const [kept, other] = dayOf(theirs) === today ? [theirs, mine] : [mine, theirs]
    for (const key of routineDayKeys) other[key] = kept[key]
  }
  const isNewDay = dayOf(agreed) !== dayOf(mine)
  const ticks = joinTicks(mine, theirs, dayOf(mine))
  for (const side of [mine, theirs]) Object.assign(side, ticks)
  const habits: { id: string; source?: string; target?: number }[] = JSON.parse(mine['dar-adarave-habits'] ?? '[]')
  const fedHabits = new Set(habits.filter(habit => habit.source).map(habit => habit.id))
  // Counts on which both have never agreed may be the same ones.
  const tappedHabits = new Set(
    habits.flatMap(({ id, source, target = 1 }) =>
      agreed['dar-adarave-habit-logs'] && !source && target > 1 ? id : [],
    ),
  )
  const repeated = idsInSeries(mine, theirs)
  const isRepeated = (record: unknown) => isMap(record) && repeated.has(String(record.id))
  let isDecided = true

  const rulesOf = (key: SyncedKey): MergeRules => ({
    prefer(my, their, base) {
      if (isImport(my) && isImport(their)) return laterImport(my, their) === my ? 'mine' : 'theirs'
      // Each device has made the same task.
      if (!base && my && their && (isAsMade(my) || isAsMade(their))) return isAsMade(my) ? 'theirs' : 'mine'
      // Its series takes what was typed into it. A routine that one side lacks was cleared there by the new day.
      const isCleared = isNewDay && key === 'dar-adarave-today-routines'
      if ((my === undefined || their === undefined) && (isCleared || isRepeated(my ?? their))) {
        return my === undefined ? 'theirs' : 'mine'
      }
      if (!contradict(my, their, base)) return undefined
      const edited = editedSide(my, their, base)
      if (!edited) isDecided = false
      return edited
    },
    conflict(my, their, base, name) {
      if (isInstant(my) && isInstant(their)) return Date.parse(my) > Date.parse(their) ? my : their
      if (isWrittenText(key, name) && typeof my === 'string' && typeof their === 'string') {
        return mergeText(typeof base === 'string' ? base : '', my, their)
      }
      if (tallies.includes(key) || name === 'deferrals') {
        const [one, other] = [Number(my) || 0, Number(their) || 0]
        // Both phones have counted the same steps.
        if (fedHabits.has(name)) return Math.max(one, other)
        const before = tappedHabits.has(name) ? (base ?? 0) : base
        return typeof before === 'number' ? Math.max(0, one + other - before) : Math.max(one, other)
      }
      // Removed here and picked again there: the day's list tells which of both holds.
      if (key === 'dar-adarave-removed-today-routine-ids') return my ?? their
      // Which change it came from, not what was changed.
      if (name !== 'transitionId') isDecided = false
      return my
    },
    within: { todoist: ofItem },
  })

  function joinTexts(keys: readonly SyncedKey[]): (string | undefined)[] {
    const textsOf = (payload: SyncedPayload) => keys.map(key => payload[key])
    const [base, my, their] = [textsOf(agreed), textsOf(mine), textsOf(theirs)]
    if (sameEntries(my, base)) return their
    if (sameEntries(their, base) || sameEntries(my, their)) return my
    const [key] = keys as [SyncedKey]
    const read = (texts: (string | undefined)[]) => texts.map(text => text && JSON.parse(text))
    switch (syncedKeyType[key]) {
      case 'array': {
        const lists = (texts: (string | undefined)[]): unknown[][] => read(texts).map(list => list ?? [])
        const merged = mergeLists(lists(base), lists(my), lists(their), rulesOf(key))
        return (keys === taskLists ? merged.map(list => list.map(withoutArchived)) : merged).map(jsonText)
      }
      case 'object': {
        const [before, one, other] = [base, my, their].map(texts => read(texts)[0] ?? {})
        return [jsonText(mergeMaps(before, one, other, rulesOf(key)))]
      }
      default:
        return my
    }
  }

  const joined: SyncedPayload = {}
  for (const keys of [taskLists, ...syncedStorageKeys.filter(key => !taskLists.includes(key)).map(key => [key])]) {
    joinTexts(keys).forEach((text, index) => {
      if (text !== undefined) joined[keys[index] as SyncedKey] = text
    })
  }
  if (!isDecided) return null
  const whole = withWordsInSeries(withSeenProjects(joined), mine, theirs)
  return withEqualTaps(whole, { agreed, mine, theirs }, tappedHabits)
}
