import type { Interval } from '../lib/busyTime'
import { canonicalJson } from '../lib/canonicalJson'
import { civilDateTimeMinutes, clockMinutes } from '../lib/civilDate'
import { oncePerRecord } from '../lib/oncePerRecord'
import { civilDate } from '../lib/recordKinds'

/** In the order in which they are listed everywhere. */
export const doProgresses = ['started', 'partial', 'mostly', 'completed'] as const
export type DoProgress = (typeof doProgresses)[number]

/** The plan that a task had when its Do was made. */
export interface PlanSnapshot {
  date: string
  startTime: string
  /** Minutes. */
  duration: number
}

const sources = ['completion', 'manual', 'focus'] as const

/** A Do: something that was really done, as one entry of the ledger. */
export interface RuzaRecord {
  /** "do:" with task and completion, or "manual:" with a random id: all copies of a Do bear the same one. */
  id: string
  taskId: string | number | null
  title: string
  source: (typeof sources)[number]
  progress: DoProgress
  deleted: boolean
  createdAt: string
  /** The version: each change sets a later one. */
  updatedAt: string
  observedAt: string
  /** The civil day to which it belongs. */
  date: string
  timing: 'timed' | 'untimed'
  startTime: string | null
  endDate: string | null
  endTime: string | null
  planSnapshot: PlanSnapshot | null
  /** The interval was estimated, not measured. */
  timingBasis?: 'planDuration'
  /** Whose it is where several users share the planner, once its task is gone. Without any it is everybody's. */
  assignedUserSyncIds?: string[]
}

const editableFields = ['timing', 'date', 'startTime', 'endDate', 'endTime'] as const
export type DoPatch = Partial<Pick<RuzaRecord, (typeof editableFields)[number]>>

type Fields = Record<string, unknown>

/** A map as JSON has them: neither a list nor an instance of a class. */
export function isPlainObject(value: unknown): value is Fields {
  if (typeof value !== 'object' || value === null) return false
  const base = Object.getPrototypeOf(value)
  return base === null || base === Object.prototype
}

const isText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''
const isOneOf = (values: readonly string[], value: unknown) => values.some(known => known === value)

// Times

const strictInstant = /^(\d{4}-\d\d-\d\d)T\d\d:\d\d:\d\d(\.\d{1,3})?(Z|[+-]([01]\d|2[0-3]):[0-5]\d)$/

/** The moment of an ISO text with seconds and an offset; NaN for anything else. */
export function instantOf(value: unknown): number {
  const date = typeof value === 'string' && value.match(strictInstant)?.[1]
  return civilDate(date) ? Date.parse(String(value)) : Number.NaN
}

export const isIsoTimestamp = (value: unknown): value is string => !Number.isNaN(instantOf(value))

/** Minutes from 1970-01-01 00:00, each day being 1440 minutes long. */
export function civilMinutes(date: unknown, time: unknown): number {
  const minutes = typeof date === 'string' && typeof time === 'string' ? civilDateTimeMinutes(date, time) : null
  if (minutes === null) throw new TypeError('Invalid civil date/time')
  return minutes
}

export function timedPlanInterval(plan: unknown): Interval {
  const { date, startTime, duration } = isPlainObject(plan) ? plan : {}
  const isTimed = civilDate(date) && typeof startTime === 'string' && clockMinutes(startTime) !== null
  if (!isTimed || typeof duration !== 'number' || !Number.isFinite(duration) || duration <= 0)
    throw new TypeError('Invalid timed plan')
  const start = civilMinutes(date, startTime)
  const end = start + duration
  if (end <= start || end > Number.MAX_SAFE_INTEGER) throw new TypeError('Invalid plan duration')
  return { start, end }
}

// Text

function assertJsonData(value: unknown, path: unknown[] = []): void {
  if (value === null || typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)) return
  const isList = Array.isArray(value)
  if (!(isList || isPlainObject(value)) || path.includes(value))
    throw new TypeError('Record must contain only acyclic JSON data')
  path.push(value)
  if (isList) {
    for (let index = 0; index < value.length; index++) {
      if (!Object.hasOwn(value, index)) throw new TypeError('Sparse arrays are not record data')
      assertJsonData(value[index], path)
    }
  } else {
    for (const key of Object.keys(value)) assertJsonData(value[key], path)
  }
  path.pop()
}

/** The text by which copies of a record are compared. */
export function canonicalRecordJson(value: unknown): string {
  assertJsonData(value)
  return canonicalJson(value)
}

// Validation

const passes = (check: () => void) => {
  try {
    check()
    return true
  } catch {
    return false
  }
}

function timingError({ timing, date, startTime, endDate, endTime }: Fields): string | false {
  if (timing === 'untimed') {
    const isPoint = startTime === null && endDate === null && endTime === null
    return !isPoint && 'untimed Do must use null startTime/endDate/endTime'
  }
  if (timing !== 'timed') return 'timing must be timed or untimed'
  try {
    return civilMinutes(endDate, endTime) <= civilMinutes(date, startTime) && 'timed interval must be positive'
  } catch {
    return 'invalid timed interval date/time'
  }
}

function planError(record: Fields): string | false {
  if (!Object.hasOwn(record, 'planSnapshot')) return 'planSnapshot must be supplied (or explicit null)'
  const plan = record.planSnapshot
  return plan !== null && !passes(() => timedPlanInterval(plan)) && 'invalid planSnapshot'
}

const noInstant = 'must be an ISO timestamp with an offset'

const errorsOf = oncePerRecord((record: Fields): string[] => {
  const { id, taskId, title } = record
  const [created, updated] = [instantOf(record.createdAt), instantOf(record.updatedAt)]
  const hasTask = taskId === null || isText(taskId) || Number.isSafeInteger(taskId)
  return [
    !isText(id) && 'id must be a nonempty string',
    !(Object.hasOwn(record, 'taskId') && hasTask) && 'taskId must be an id or explicit null',
    !isText(title) && 'title must be a nonempty string',
    !isOneOf(sources, record.source) && 'invalid source',
    !isOneOf(doProgresses, record.progress) && 'invalid progress',
    typeof record.deleted !== 'boolean' && 'deleted must be boolean',
    Number.isNaN(created) && `createdAt ${noInstant}`,
    Number.isNaN(updated) && `updatedAt ${noInstant}`,
    Number.isNaN(instantOf(record.observedAt)) && `observedAt ${noInstant}`,
    updated < created && 'updatedAt precedes createdAt',
    !civilDate(record.date) && 'date must be a real Gregorian YYYY-MM-DD',
    timingError(record),
    planError(record),
    !Array.isArray(record.assignedUserSyncIds ?? []) && 'assignedUserSyncIds must be a list',
    !passes(() => assertJsonData(record)) && 'record must be acyclic JSON data',
  ].filter(error => error !== false)
})

/** Each record is examined once, so that asking again costs nothing. */
export function validateRuzaRecord(record: unknown): { ok: boolean; errors: string[] } {
  const errors = isPlainObject(record) ? errorsOf(record) : ['record must be a plain object']
  return { ok: errors.length === 0, errors }
}

export function assertRuzaRecord(record: unknown): asserts record is RuzaRecord {
  const { ok, errors } = validateRuzaRecord(record)
  if (!ok) throw new TypeError(`Invalid Do record: ${errors.join('; ')}`)
}

export function normalizeRuzaRecord(input: unknown): RuzaRecord {
  if (!isPlainObject(input)) throw new TypeError('Record input must be a plain object')
  const record = { deleted: false, ...input }
  assertRuzaRecord(record)
  return JSON.parse(canonicalRecordJson(record))
}

// Changes

function assertLaterVersion(record: RuzaRecord, updatedAt: string): void {
  if (!(instantOf(updatedAt) > instantOf(record.updatedAt)))
    throw new RangeError('A local edit requires updatedAt later than the previous version')
}

function newVersion(record: RuzaRecord, change: Partial<RuzaRecord>, updatedAt: string): RuzaRecord {
  assertLaterVersion(record, updatedAt)
  return normalizeRuzaRecord({ ...record, ...change, updatedAt })
}

/** The record itself when the patch changes nothing. */
export function editRuzaRecord(record: RuzaRecord, patch: DoPatch, updatedAt: string): RuzaRecord {
  assertRuzaRecord(record)
  if (!isPlainObject(patch)) throw new TypeError('Patch must be a plain object')
  const fields = Object.keys(patch) as (keyof DoPatch)[]
  const captured = fields.find(field => !isOneOf(editableFields, field))
  if (captured) throw new TypeError(`Cannot edit captured field: ${captured}`)
  if (record.deleted) throw new TypeError('Cannot edit a deleted Do record')
  assertRuzaRecord({ ...record, ...patch })
  return fields.every(field => patch[field] === record[field]) ? record : newVersion(record, patch, updatedAt)
}

interface TaskState {
  taskCompleted?: boolean
}

/** A Do that was written for a task can't complete it: completing the task makes a Do of its own. */
export function completionAllowed(
  record: (Pick<RuzaRecord, 'source' | 'taskId'> & { deleted?: boolean }) | null | undefined,
  { taskCompleted = false }: TaskState = {},
): boolean {
  if (!record || record.deleted) return false
  if (record.source === 'manual') return record.taskId === null
  return record.source === 'completion' && (record.taskId ?? null) !== null && taskCompleted === true
}

export function reassessRuzaRecord(
  record: RuzaRecord,
  progress: DoProgress,
  updatedAt: string,
  options?: TaskState,
): RuzaRecord {
  assertRuzaRecord(record)
  if (record.deleted) throw new TypeError('Cannot reassess a deleted Do record')
  if (!isOneOf(doProgresses, progress) || (progress === 'completed' && !completionAllowed(record, options)))
    throw new TypeError('Completed requires an unlinked manual Do or a still-completed source task')
  return progress === record.progress ? record : newVersion(record, { progress }, updatedAt)
}

/** The record as a deleted one. It stays in the ledger, so that no other copy brings it back. */
export function deleteRuzaRecord(record: RuzaRecord, updatedAt: string): RuzaRecord {
  assertRuzaRecord(record)
  return record.deleted ? record : newVersion(record, { deleted: true }, updatedAt)
}

/** The list itself when it already has a Do with that id, deleted or not. */
export function addCompletionAttempt(
  records: RuzaRecord[],
  attempt: Omit<RuzaRecord, 'source' | 'progress' | 'deleted'>,
): RuzaRecord[] {
  if (!Array.isArray(records) || !isPlainObject(attempt) || !isText(attempt.id))
    throw new TypeError('Invalid attempt input')
  if (records.some(record => record?.id === attempt.id)) return records
  const completion = { source: 'completion', progress: 'completed', deleted: false }
  return [...records, normalizeRuzaRecord({ ...attempt, ...completion })]
}

// Questions

/** Null for a Do without an interval. */
export function ruzaRecordMinutes(record: RuzaRecord): number | null {
  assertRuzaRecord(record)
  return record.timing === 'timed'
    ? civilMinutes(record.endDate, record.endTime) - civilMinutes(record.date, record.startTime)
    : null
}

/** The list's copy, if it is still the version that was opened. */
export function currentRuzaCopy(records: RuzaRecord[], { id, updatedAt }: RuzaRecord): RuzaRecord | null {
  const current = records.find(record => record?.id === id)
  return current && !current.deleted && current.updatedAt === updatedAt ? current : null
}
