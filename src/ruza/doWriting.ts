/*
 * Prepares and writes the Dos that a person enters, changes or deletes. New input is checked,
 * turned into civil times and normalized into a full record, while a change starts from the
 * ledger's present copy and gets a later stamp than that copy. These functions build records
 * without storing them; writeDoRecord hands one to the given write function, and doWriteStatus
 * afterwards compares it with the ledger. Refusals that the interface must tell apart carry a code
 * on the error.
 */
import { isValidCivilDate } from '../lib/civilDate'
import { stampAfter } from '../lib/mergeStamp'
import { isImportedEvent, type Task, type TaskId } from '../tasks'
import { timedPatch } from './doTimes'
import type { RuzaWriteResult } from './ledger/recordController'
import { pickRuzaRecord, sameRecordData } from './pickRecord'
import {
  completionAllowed,
  currentRuzaCopy,
  type DoPatch,
  type DoProgress,
  deleteRuzaRecord,
  editRuzaRecord,
  isPlainObject,
  normalizeRuzaRecord,
  type PlanSnapshot,
  type RuzaRecord,
  reassessRuzaRecord,
} from './records'

// What is written by hand.

const withCode = (error: Error, code: string) => Object.assign(error, { code })

function assertWholeMinutes(name: string, minutes: number, atLeast: number): void {
  // isSafeInteger also turns away NaN, infinities and numeric strings, so the sums that follow
  // stay exact.
  if (!Number.isSafeInteger(minutes) || minutes < atLeast)
    throw new TypeError(`${name} must be a whole number of minutes`)
}

// A new Do

const shortestDo = 5

/** The interval of a new Do. */
export function timedDoFields(date: string, startMinute: number, duration = 30) {
  // The date is checked first because timedPatch computes its minutes from it.
  if (!isValidCivilDate(date)) throw new TypeError('Invalid civil date')
  assertWholeMinutes('startMinute', startMinute, 0)
  if (startMinute >= 1440) throw new RangeError('startMinute must be within the day')
  assertWholeMinutes('duration', duration, shortestDo)
  // The end may pass midnight: 1435 and 30 give 1465, which becomes 23:55 to 00:25 of the next
  // date.
  return timedPatch(date, startMinute, startMinute + duration)
}

interface NewDo {
  id: string
  /** Without one, the Do bears the title of its task. */
  title?: string
  task?: { id?: TaskId; recurringTemplateId?: unknown; title?: string } | null
  planSnapshot?: PlanSnapshot | null
  /** Whose it is; nobody stands for everybody. */
  assignedUserSyncIds?: string[]
  date: string
  /**
   * Counted from midnight of the date, from 0 to 1439.
   */
  startMinute: number
  duration?: number
  progress?: DoProgress
  now: Date
}

/**
 * Checks come before building, so a refused input yields no partial record. The time is passed in
 * as now, which keeps the result reproducible.
 */
export function createManualDo(input: NewDo): RuzaRecord {
  const { id, task = null, planSnapshot = null, date, startMinute, duration, progress = 'started' } = input
  const { assignedUserSyncIds } = input
  if (task !== null && !isPlainObject(task)) throw new TypeError('task must be an object or null')
  const source = 'manual'
  // The series goes before the single task, so that Dos of different occurrences share one taskId.
  // With ?? an id of 0 still counts as an id.
  const taskId = (task?.recurringTemplateId ?? task?.id ?? null) as TaskId | null
  // No record exists yet, so the rule is asked with the two fields that are known. Without a task,
  // completed is accepted.
  if (progress === 'completed' && !completionAllowed({ source, taskId }))
    throw withCode(new TypeError('A linked manual Do cannot complete its task'), 'completionUnavailable')
  // One stamp serves all three times, so a new Do has equal createdAt, updatedAt and observedAt.
  const stamp = input.now.toISOString()
  // An empty title given by the caller stays empty, since ?? falls back to the task's title on
  // null and undefined alone. An empty or absent list of users adds no key to the record.
  return normalizeRuzaRecord({
    id,
    taskId,
    title: input.title ?? task?.title,
    source,
    progress,
    planSnapshot,
    ...(assignedUserSyncIds?.length && { assignedUserSyncIds }),
    ...timedDoFields(date, startMinute, duration),
    createdAt: stamp,
    updatedAt: stamp,
    observedAt: stamp,
  })
}

// Changes. Null says that the copy which was opened is no longer the present one.

interface DoEdit {
  records: RuzaRecord[]
  /**
   * The copy as it was when opened, which is checked against records before anything is changed.
   */
  record: RuzaRecord
  patch?: DoPatch
  progress?: DoProgress
  now: Date
  taskCompleted?: boolean
}

/** The present copy itself when nothing changes. */
export function applyDoEdit({ records, record, patch = {}, progress, now, taskCompleted }: DoEdit): RuzaRecord | null {
  // The change is applied to the ledger's copy, not to the one that was opened.
  const current = currentRuzaCopy(records, record)
  if (!current) return null
  // Progress that is absent or the same as before skips the check below, so new times can be saved
  // for a completed Do whose task is open again.
  const isReassessed = progress !== undefined && progress !== current.progress
  if (isReassessed && progress === 'completed' && !completionAllowed(current, { taskCompleted }))
    throw withCode(new TypeError('The task must still be completed to restore this Do'), 'completionUnavailable')
  // Times go first. The second stamp follows edited.updatedAt and not current.updatedAt, or both
  // steps could bear the same version.
  const edited = editRuzaRecord(current, patch, stampAfter(now, current.updatedAt))
  return isReassessed
    ? reassessRuzaRecord(edited, progress, stampAfter(now, edited.updatedAt), { taskCompleted })
    : edited
}

export function deleteDo({ records, record, now }: Pick<DoEdit, 'records' | 'record' | 'now'>): RuzaRecord | null {
  const current = currentRuzaCopy(records, record)
  // Passes null on when there is no present copy.
  return current && deleteRuzaRecord(current, stampAfter(now, current.updatedAt))
}

// Writing

type DoWriteStatus = 'saved' | 'pending' | 'superseded'

/** What has become of a prepared record, judged by the ledger. */
export function doWriteStatus(record: RuzaRecord, records: RuzaRecord[]): DoWriteStatus {
  // The optional chaining lets the search pass over empty entries in the ledger.
  const stored = records.find(other => other?.id === record.id)
  if (!stored) return 'pending'
  if (sameRecordData(stored, record)) return 'saved'
  try {
    // When the contents differ, the merge rule decides. If it picks the prepared record, that one
    // still has to arrive; if it picks the stored one, the write has been overtaken.
    return pickRuzaRecord(stored, record) === record ? 'pending' : 'superseded'
  } catch {
    // Two copies that the merge rule can't decide between count as superseded, so the caller isn't
    // left waiting.
    return 'superseded'
  }
}

/** Throws when the write was refused. The error's code says why. */
export async function writeDoRecord(
  write: (records: RuzaRecord[]) => Promise<RuzaWriteResult>,
  record: RuzaRecord,
): Promise<RuzaWriteResult> {
  const result = await write([record])
  // A held write is handed back with ok false and its error, so callers must look at held to tell
  // it from a saved one.
  if (result.ok || result.held) return result
  throw withCode(new Error(result.error), result.error)
}

// The tasks that a new Do can be linked to

interface Titled {
  id: TaskId
  title: string
}

export interface LinkCandidate {
  task: Task
  where: 'plan' | 'inbox'
  /**
   * Null without a known project; goal is null when the project has none or its id isn't among the
   * goals.
   */
  path: { project: string; goal: string | null } | null
}

interface CandidateSources {
  /** The tasks of the selected date. */
  dayTasks: Task[]
  inboxTasks: Task[]
  projects?: (Titled & { goalId?: TaskId | null })[]
  goals?: Titled[]
}

export function collectLinkCandidates({
  dayTasks,
  inboxTasks,
  projects = [],
  goals = [],
}: CandidateSources): LinkCandidate[] {
  function pathOf({ projectId }: Task): LinkCandidate['path'] {
    const project = projects.find(({ id }) => id === projectId)
    return project
      ? { project: project.title, goal: goals.find(({ id }) => id === project.goalId)?.title ?? null }
      : null
  }
  // Holds ids as text, so 1 and '1' count as the same task. Both lists share it.
  const taken = new Set<string>()
  const candidatesOf = (tasks: Task[], where: LinkCandidate['where']) =>
    tasks.flatMap(task => {
      // An id is taken only once its task is offered, so an archived entry in the first list
      // doesn't block a usable one in the second.
      if (taken.has(String(task.id)) || isImportedEvent(task) || task.archived) return []
      taken.add(String(task.id))
      return { task, where, path: pathOf(task) }
    })
  // The order matters: the plan is gone through first, so a task in both lists is offered with
  // where set to plan.
  return [...candidatesOf(dayTasks, 'plan'), ...candidatesOf(inboxTasks, 'inbox')]
}
