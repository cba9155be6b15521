import { sameData } from '../../lib/canonicalJson'
import { withoutDeletedVaultTasks } from '../../sync/merge/deletedVaultTasks'
import { goneTaskIds, mergeDeletions } from '../../sync/merge/deletions'
import { withoutLostGoals } from '../../sync/merge/lostGoals'
import { mendSyncData } from '../../sync/merge/mendSyncData'
import type { MergeOptions } from '../../sync/merge/mergeSyncData'
import { pruneTombstones } from '../../sync/merge/pruneTombstones'
import { mergeKey } from '../../sync/merge/rules'
import { deviceLocalKeysOf, type SyncData } from '../../sync/merge/syncData'
import { completionUidFence, tombstoneFence } from '../../sync/merge/tombstones'
import { withoutRetired } from '../../sync/retiredLists'
import { changedRows } from './changedRows'
import { companionOf, type Entity, isListKind, listKinds, singletonIdOf, splitEntityId } from './entities'
import { type UnheardRows, withJoinedWords } from './joinedWords'
import { type KnownNotes, mergeNoteRows } from './noteRows'
import { mergeRecordRows } from './recordRows'
import type { PulledRow, RowMerge } from './rowMerge'
import { reconcileCrossListDuplicates } from './taskPlaces'

// Merges rows of the server with the planner, by the rules of every sync. Whichever device does so comes to the same, and
// only what the server lacks goes back to it: otherwise two devices would write to each other for ever.

export interface ApplyOptions
  extends KnownNotes,
    UnheardRows,
    Pick<RowMerge, 'entityOf'>,
    Pick<MergeOptions, 'retentionDays' | 'isUnsure'> {
  now: Date
  /** The ids of rows that have yet to be sent. */
  unsent: readonly string[]
  /** Whether a task that stands in two lists keeps both places. */
  mayStandTwice?(id: string): boolean
}

interface AppliedRows {
  data: SyncData
  /** The ids of the rows that the server must hold otherwise. */
  dirty: string[]
  /** Rows that the planner can't take yet. They belong before those that are pulled next. */
  later: PulledRow[]
  /** By key, records that no screen can show. */
  leftOut: Record<string, unknown[]>
  lineages: KnownNotes['lineages']
}

const routineDayRow = singletonIdOf('routinesDate')
const routineDayRows = [routineDayRow, singletonIdOf('routineCompletions')]

const dayOf = (value: unknown) => String(value ?? '')

/**
 * Which rows rest: the list that they belong to is still being read, or they are of today's routines, and other devices
 * have begun a later day, or they delete what has to be backed up first. Such rows are neither taken nor sent.
 */
export function restingRows(data: SyncData, pulled: readonly PulledRow[]): (entityId: string) => boolean {
  const day = pulled.findLast(({ entityId }) => entityId === routineDayRow)?.entity?.value
  const isDayOver = dayOf(data.routinesDate) < dayOf(day)
  const waiting = new Set(pulled.flatMap(({ entityId, waits }) => (waits ? entityId : [])))
  return entityId => {
    if (waiting.has(entityId)) return true
    const [kind] = splitEntityId(entityId)
    if (isListKind(kind) && !Array.isArray(data[kind])) return true
    return isDayOver && (kind === 'todayRoutines' || routineDayRows.includes(entityId))
  }
}

/** What the rows hold, by key as in the planner. */
function dataOf(entities: Entity[]): SyncData {
  const lists = new Map(listKinds.map(kind => [kind as string, [] as unknown[]]))
  const notes: [string, unknown][] = []
  const others: SyncData = {}
  for (const { _kind: kind, _key: key, value, _extra: extra } of entities) {
    if (!key || isListKind(kind)) lists.get(kind)?.push(value)
    else if (kind === 'dailyNotes') notes.push([key, value])
    else if (kind === 'singleton') {
      const companion = companionOf(key)
      others[key] = value ?? null
      if (companion) others[companion] = extra?.[companion] ?? null
    }
  }
  return { ...others, ...Object.fromEntries(lists), dailyNotes: Object.fromEntries(notes) }
}

export function applyRows(data: SyncData, rows: readonly PulledRow[], options: ApplyOptions): AppliedRows {
  const { pulled, ...merged } = mergeRows(data, rows, options)
  const placed = reconcileCrossListDuplicates(merged.data, options.mayStandTwice ?? (() => false))
  const latest = new Map(rows.map(row => [row.entityId, row]))
  const joined = withJoinedWords(placed.data, { ...options, own: data, theirs: pulled, rows: latest })
  const dirty = [...new Set([...merged.dirty, ...placed.dirty, ...joined.dirty])]
  return { ...merged, data: joined.data, dirty }
}

/** `pulled`: what the living rows hold, by key as in the planner. */
function mergeRows(
  data: SyncData,
  rows: readonly PulledRow[],
  options: ApplyOptions,
): AppliedRows & { pulled: SyncData } {
  const latest = new Map(rows.map(row => [row.entityId, row]))
  const isResting = restingRows(data, rows)
  const later = [...latest.values()].filter(({ entityId }) => isResting(entityId))
  for (const { entityId } of later) latest.delete(entityId)
  if (latest.size === 0) return { data, pulled: {}, dirty: [], later, leftOut: {}, lineages: options.lineages }

  const { data: pulled, leftOut } = mendSyncData(dataOf([...latest.values()].flatMap(({ entity }) => entity ?? [])))
  const now = options.now.getTime()
  const fence = tombstoneFence(now)
  const uidFence = completionUidFence(now, options.retentionDays)
  const pruned = (side: SyncData) => pruneTombstones(side, fence, uidFence)
  // A deletion that has yet to be sent is remembered as if its record were still there.
  const unsent = options.unsent.map(entityId => ({ id: splitEntityId(entityId)[1] }))
  const dirty = new Set<string>()
  const deletions = mergeDeletions(data, { ...data, ...pulled, unsent }, fence)
  const merge: RowMerge = {
    data,
    pulled,
    rows: latest,
    entityOf: options.entityOf,
    dirty,
    merging: {
      local: pruned(data),
      remote: pruned({ ...data, ...pulled }),
      deletions,
      goneTaskIds: goneTaskIds(deletions, data, pulled),
      boundary: null,
      noteBases: {},
      isFirst: true,
    },
  }

  const merged: SyncData = { ...data }
  // Each device forgets deletions by its own clock.
  const ownKeys = [...deviceLocalKeysOf(data), 'tombstonePrunedBefore']
  for (const key of Object.keys(pulled)) {
    if (key === 'dailyNotes' || isListKind(key) || ownKeys.includes(key)) continue
    const { merged: value, remoteChanged } = mergeKey(key, merge.merging)
    if (remoteChanged) dirty.add(singletonIdOf(key))
    if (!sameData(value, data[key])) merged[key] = value
  }
  // No device deletes these. Without them, the next one to join would lack much.
  for (const { entityId, entity } of latest.values())
    if (!entity && splitEntityId(entityId)[0] === 'singleton') dirty.add(entityId)
  for (const kind of listKinds) if (Array.isArray(data[kind])) merged[kind] = mergeRecordRows(kind, merge)
  const { notes, lineages } = mergeNoteRows(merge, options)
  merged.dailyNotes = notes

  const settled = withoutLostGoals(withoutDeletedVaultTasks(withoutRetired(merged)))
  const { changed, vanished } = changedRows(merged, settled)
  const isSame = Object.keys(settled).every(key => settled[key as keyof typeof settled] === data[key])
  return {
    data: isSame ? data : settled,
    pulled,
    dirty: [...dirty, ...changed, ...vanished],
    later,
    leftOut,
    lineages,
  }
}
