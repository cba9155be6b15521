import { same } from '../../core'
import type { FieldsBefore, McpParams, McpUndoRecord, McpWriteMethod } from '../protocol'
import type { McpView, PlanChanges } from '../view'

// What every write answers, and what it notes down for the user's undo.

export interface Written {
  data: Record<string, unknown>
  /** Without any, everything was so already. */
  changes?: PlanChanges
  undo?: McpUndoRecord
}

export type Write<Method extends McpWriteMethod> = (view: McpView, params: McpParams[Method]) => Written

type Fields = Record<string, unknown>

/** The fields in the order in which they are touched. Those that go are undefined. */
export const patchOf = (set: Fields, clear: string[] = [], cleared: Record<string, Fields> = {}): Fields =>
  Object.assign(
    Object.fromEntries(Object.entries(set).filter(([, value]) => value !== undefined)),
    ...clear.map(entry => cleared[entry]),
  )

export function fieldsBefore(record: Fields, patch: Fields): FieldsBefore {
  const names = Object.keys(patch)
  const absentBefore = names.filter(name => record[name] === undefined)
  return {
    before: Object.fromEntries(names.filter(name => !absentBefore.includes(name)).map(name => [name, record[name]])),
    ...(absentBefore.length > 0 && { absentBefore }),
    after: patch,
  }
}

const isSame = (one: unknown, other: unknown) => same(one ?? null, other ?? null)

/** Whether the record has all these values. */
export const holds = (record: Fields, values: Fields = {}): boolean =>
  Object.entries(values).every(([name, value]) => isSame(record[name], value))

/** The old values of those fields that still hold what the assistant wrote; null when there is none. */
export function fieldsToRestore(record: Fields, { before, absentBefore = [], after }: FieldsBefore): Fields | null {
  const names = [...Object.keys(before), ...absentBefore].filter(name => !after || isSame(record[name], after[name]))
  return names.length > 0 ? Object.fromEntries(names.map(name => [name, before[name]])) : null
}

/** Nobody types these. */
const bookkeeping = ['updatedAt', 'sortOrder']

/** Whether the user has changed nothing of what the assistant has made. */
export const isAsMade = (record: Fields, after: Fields = record): boolean =>
  Object.keys({ ...record, ...after }).every(name => bookkeeping.includes(name) || isSame(record[name], after[name]))

// The lines that the user reads

export const quoted = (title: string | undefined) => `“${title ?? ''}”`

export const placeText = (date: unknown, startTime?: string | null) => [date, startTime].filter(Boolean).join(' ')

export const touchedText = (patch: Fields, labels: Record<string, string> = {}) =>
  `(${Object.keys(patch)
    .map(name => labels[name] ?? name)
    .join(', ')})`
