/*
 * Builds what a date shows: plans with their attempts, timed Dos cut to the day, and untimed Dos.
 * The builder reduces the ledger to live records once, then returns a function that is called per
 * day. Dos are gathered by a key of task and plan, and the compared groups are cached for the
 * builder's lifetime. For a day, plans captured in Dos come first; the tasks' present plans are
 * added unless a captured one already stands for them.
 */
import i18n from 'i18next'
import { clockMinutes, isValidCivilDate } from '../lib/civilDate'
import { listIndex } from '../lib/longLists'
import { defaultTaskColor } from '../lib/taskColors'
import { formerIds, type Task, type TaskId, type VisibilityTest } from '../tasks'
import {
  type AttemptsComparison,
  type ComparisonFlag,
  type ComparisonOptions,
  compareRuzaAttempts,
  ruzaComparisonFlags,
} from './comparison'
import { type DaySlice, type DoPoint, dosNear, ruzaDaySlice, untimedDoPoint } from './doTimes'
import { collectLiveRuzaRecords } from './liveRecords'
import { layoutOverlapColumns, type OverlapColumn } from './overlapColumns'
import { civilMinutes, type DoProgress, doProgresses, type PlanSnapshot, type RuzaRecord } from './records'
import { buildRecordTaskResolver, occurrenceDateOfDo, type RecordTaskResolver, type TaskSources } from './recordTasks'

// One date with every plan beside the Dos that belong to it. A Do stays with the plan for which it was made: once that is
// changed, the old plan stands as history beside the new one.

// Keys

const planKey = (plan: PlanSnapshot | null) => (plan ? `${plan.date}|${plan.startTime}|${plan.duration}` : 'none')

/** All Dos with one key are the attempts at one plan, or one unplanned Do. */
function ruzaGroupKey(record: RuzaRecord, taskId = record.taskId): string {
  // The key takes one of three forms: 'record::manual:1' for a Do on its own,
  // 'task::2024-05-01|09:00|60' for a plan, and '7::instance:2024-05-01' for a completion without
  // a plan whose day is known.
  const { id, planSnapshot, source } = record
  if (taskId === null || !(planSnapshot || source === 'completion')) return `record::${id}`
  const date = planSnapshot ? null : occurrenceDateOfDo(record)
  return `${taskId}::${date ? `instance:${date}` : planKey(planSnapshot)}`
}

/**
 * Gives null for a task without a valid date and start time, for an all-day one and for a duration
 * that isn't positive. A missing duration becomes NaN and fails the same test.
 */
export function currentTimedPlan(task: Task | null): PlanSnapshot | null {
  const { date, startTime, isAllDay } = task ?? {}
  const duration = Number(task?.duration)
  const isTimed = isValidCivilDate(date) && !isAllDay && startTime && clockMinutes(startTime) !== null
  return isTimed && Number.isFinite(duration) && duration > 0 ? { date, startTime, duration } : null
}

/** The key of the Dos that were made for the plan that the task has now. */
function taskPlanGroupKey(task: Task): string | null {
  // Occurrences of a series use the id of their template, as their Dos do. The date in the plan's
  // key keeps the days apart.
  const id = task.recurringTemplateId ?? task.id
  return id === undefined ? null : `${id}::${planKey(currentTimedPlan(task))}`
}

// Shapes

interface Attempts {
  groupKey: string
  /** The newest first. */
  attempts: RuzaRecord[]
  latestAttempt: RuzaRecord | null
  /**
   * Empty as well when no comparison could be made, for instance because an attempt is estimated.
   */
  labels: ComparisonFlag[]
  comparison: AttemptsComparison['comparison']
  comparisonMeta: AttemptsComparison
}

interface Linked {
  sourceTask: Task | null
  noteKey: string | null
}

export interface DoItem extends Attempts, Linked {
  id: string
  record: RuzaRecord
  task: Task | null
}

export type TimedDoItem = DoItem & DaySlice & OverlapColumn
export type UntimedDoItem = DoItem & DoPoint

export interface PlanEntry extends Attempts, Linked, OverlapColumn {
  id: string
  /** The task, as long as this is its plan. */
  currentTask: Task | null
  /**
   * True when the title or the plan has changed since, or the task can't be found.
   */
  historical: boolean
  /** With the title that was recorded; a stand-in when the task is gone. */
  task: Task | { id: TaskId | null; title: string; color: string; notes: string }
  plan: PlanSnapshot
  /**
   * In the order of doProgresses without repeats, not in the order in which they were recorded.
   */
  progresses: DoProgress[]
  latestProgress: DoProgress | null
  startMinute: number
  /**
   * Held at 1440, while `plan` keeps its full duration: 23:00 for 120 minutes ends here at 1440.
   */
  endMinute: number
  /** Its time has passed. */
  isOver: boolean
}

export interface RuzaDayModel {
  resolveRecordTask: RecordTaskResolver
  plans: PlanEntry[]
  timedRecords: TimedDoItem[]
  untimedRecords: UntimedDoItem[]
  invalidRecordCount: number
}

// The model

const recordsByGroup = listIndex((record: RuzaRecord) => ruzaGroupKey(record))
/**
 * By the day of the plan, not that of the Do: a plan for 1 May that was carried out on 2 May stays
 * with 1 May.
 */
const recordsByPlannedDay = listIndex((record: RuzaRecord) => record.planSnapshot?.date)

const linkTo = (task: Task | null): Linked => ({ sourceTask: task, noteKey: task && String(task.id) })

function attemptsAt(groupKey: string, ...input: Parameters<typeof compareRuzaAttempts>): Attempts {
  const comparisonMeta = compareRuzaAttempts(...input)
  const { attempts, comparison } = comparisonMeta
  const labels = comparison ? ruzaComparisonFlags(comparison) : []
  return { groupKey, attempts, latestAttempt: attempts[0] ?? null, labels, comparison, comparisonMeta }
}

function planFields(plan: PlanSnapshot, { attempts, latestAttempt }: Attempts, { now }: DayInput) {
  // The end is capped for drawing, but isOver reckons with the full duration: a plan of 23:00 for
  // 120 minutes is over at 01:00 the next day.
  const startMinute = clockMinutes(plan.startTime) ?? 0
  return {
    plan,
    progresses: doProgresses.filter(progress => attempts.some(attempt => attempt.progress === progress)),
    latestProgress: latestAttempt?.progress ?? null,
    startMinute,
    endMinute: Math.min(startMinute + plan.duration, 1440),
    isOver:
      now !== undefined && civilMinutes(now.date, now.time) >= civilMinutes(plan.date, plan.startTime) + plan.duration,
  }
}

interface BuilderInput extends TaskSources {
  /** The ledger, whatever is stored. */
  records: unknown
  isVisibleForUser?: VisibilityTest
}

interface DayInput {
  date: string
  /** What is planned at fixed times. */
  tasks: Task[]
  /**
   * When it is left out, no plan is over and none is marked as not started.
   */
  now?: ComparisonOptions['now']
  /** Pixels per hour. */
  scale?: number
}

/** Makes the function that builds the model of any date. What several dates need is worked out once, when it is needed. */
export function createRuzaDayModelBuilder({
  taskLookup,
  recurringTasks,
  records,
  isVisibleForUser = () => true,
}: BuilderInput): (day: DayInput) => RuzaDayModel {
  const { liveRecords, invalidRecordCount } = collectLiveRuzaRecords(records)
  const resolveRecordTask = buildRecordTaskResolver({ taskLookup, recurringTasks })

  // A Do without a task is tested by its own record instead.
  const isVisible = (record: RuzaRecord) => isVisibleForUser(resolveRecordTask(record) ?? record)

  /** A Do keeps the id that its task had then. What belongs to one task has one key, whenever it was done. */
  function groupKeyOf(record: RuzaRecord): string {
    // For a series no id is passed, so the record's own taskId stays in the key. The id of an
    // occurrence, such as 'recurring-7-2024-05-01', would otherwise split its Dos from the key
    // that taskPlanGroupKey makes.
    const task = resolveRecordTask(record)
    return ruzaGroupKey(record, task && !task.recurringTemplateId ? task.id : undefined)
  }

  // Shared by the days of one builder, so a group must not depend on the day or on `now`. A
  // changed ledger needs a new builder.
  const groups = new Map<string, Attempts>()
  function groupOf(groupKey: string, task: Task | null): Attempts {
    const known = groups.get(groupKey)
    if (known) return known
    // The index knows the ids as they were recorded. A task 'with reference' that used to be
    // 'task' is therefore looked up under both, with the same plan behind the id.
    const formerKeys = task ? formerIds(task).map(id => groupKey.replace(`${task.id}::`, `${id}::`)) : []
    // A former id may belong to another task by now. Working out the key of each Do again leaves
    // out those that resolve to that one, and the Set keeps a key from being read twice.
    const attempts = [...new Set([groupKey, ...formerKeys])]
      .flatMap(key => recordsByGroup(liveRecords).get(key))
      .filter(record => groupKeyOf(record) === groupKey && isVisible(record))
    // Attempts with one key share their plan, so the first one's will do. Without a snapshot the
    // group is known to be unplanned.
    const plan = attempts[0]?.planSnapshot ?? null
    const group = attemptsAt(groupKey, plan, attempts, { knownUnplanned: !plan })
    groups.set(groupKey, group)
    return group
  }

  function doItem(record: RuzaRecord): DoItem {
    const task = resolveRecordTask(record)
    return { ...groupOf(groupKeyOf(record), task), ...linkTo(task), id: record.id, record, task }
  }

  function capturedPlan(groupKey: string, record: RuzaRecord, day: DayInput) {
    const group = groupOf(groupKey, resolveRecordTask(record))
    // The newest come first, so the last is the oldest; the entry takes its title and plan.
    const oldest = group.attempts.at(-1)
    // Also the way out when none of the attempts is visible.
    if (!oldest?.planSnapshot) return []
    const { taskId, title, planSnapshot } = oldest
    const known = resolveRecordTask(oldest)
    // An occurrence that was made up from its series gives way to the one in the day's list with
    // the same id, since a made-up one can't count as current.
    const listed = known?.isRuzaSyntheticOccurrence ? day.tasks.find(({ id }) => id === known.id) : null
    const task = listed ?? known
    // Title and plan must both be unchanged. After a mere renaming this entry becomes history
    // under the old title, and currentPlan adds the new one with the same attempts.
    const isCurrent =
      task?.title === title &&
      !task.isRuzaSyntheticOccurrence &&
      planKey(currentTimedPlan(task)) === planKey(planSnapshot)
    return {
      ...group,
      ...linkTo(task),
      ...planFields(planSnapshot, group, day),
      id: `captured::${groupKey}`,
      currentTask: isCurrent ? task : null,
      historical: !isCurrent,
      task: task ? { ...task, title } : { id: taskId, title, color: defaultTaskColor, notes: '' },
    }
  }

  function currentPlan(task: Task, day: DayInput) {
    const { date, now } = day
    const plan = currentTimedPlan(task)
    const groupKey = taskPlanGroupKey(task)
    if (plan?.date !== date || !groupKey || !isVisibleForUser(task)) return []
    // Finds attempts if the task was merely renamed, because the title isn't part of the key.
    const known = groupOf(groupKey, task)
    // Where an entry can't be read, it may be the very Do that seems to be missing.
    const options = invalidRecordCount === 0 ? { now } : {}
    // An empty group was compared without a plan and would be marked 'unplanned'. It is compared
    // again with the plan and `now`, which can give 'notStarted', and isn't cached because the
    // result changes with the time.
    const group = known.attempts.length ? known : attemptsAt(groupKey, plan, [], options)
    return {
      ...group,
      ...linkTo(task),
      ...planFields(plan, group, day),
      id: `current::${task.id}::${planKey(plan)}`,
      currentTask: task,
      historical: false,
      task,
    }
  }

  return day => {
    const { date, tasks, scale } = day
    const dos = dosNear(date, liveRecords).filter(isVisible)
    // A Do that has no slice on this date is dropped, and one across midnight gets an item on both
    // days. Both items draw on the same cached group.
    const timedRecords = dos.flatMap(record => {
      const slice = ruzaDaySlice(record, date)
      return slice ? { ...doItem(record), ...slice } : []
    })
    const untimedRecords = dos.flatMap(record => {
      const point = untimedDoPoint(record)
      return point?.date === date ? { ...doItem(record), ...point } : []
    })
    const plannedHere = recordsByPlannedDay(liveRecords).get(date)
    // Leaves one record per group, enough to find its task; groupOf gathers the attempts, those
    // under former ids included.
    const groupsHere = new Map(plannedHere.map(record => [groupKeyOf(record), record]))
    const captured = [...groupsHere].flatMap(([groupKey, record]) => capturedPlan(groupKey, record, day))
    // Historical entries are left out on purpose: after a renaming, the old and the new entry have
    // the same key and both must show.
    const shown = new Set(captured.filter(({ historical }) => !historical).map(({ groupKey }) => groupKey))
    // A task without a key is looked up as '', which no group has, and is then dropped by
    // currentPlan.
    const current = tasks
      .filter(task => !shown.has(taskPlanGroupKey(task) ?? ''))
      .flatMap(task => currentPlan(task, day))
    // Plans, captured and current, are laid out together so that an old plan and its successor can
    // stand side by side. Timed Dos get columns of their own, and untimed ones are sorted by title
    // in the language of the interface.
    return {
      resolveRecordTask,
      plans: layoutOverlapColumns<(typeof captured | typeof current)[number]>([...captured, ...current], scale),
      timedRecords: layoutOverlapColumns(timedRecords, scale),
      untimedRecords: untimedRecords.sort((a, b) =>
        a.record.title.localeCompare(b.record.title, i18n.resolvedLanguage),
      ),
      invalidRecordCount,
    }
  }
}

/** The model of a single date. */
export const buildRuzaDayModel = ({
  taskLookup,
  recurringTasks,
  records,
  isVisibleForUser,
  ...day
}: Omit<BuilderInput, 'taskLookup'> & Partial<Pick<BuilderInput, 'taskLookup'>> & DayInput): RuzaDayModel =>
  createRuzaDayModelBuilder({ taskLookup: taskLookup ?? day.tasks, recurringTasks, records, isVisibleForUser })(day)
