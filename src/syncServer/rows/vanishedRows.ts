import { toInstant } from '../../lib/mergeStamp'
import type { SyncData } from '../../sync/merge/syncData'
import { taskPlaces } from '../../sync/merge/taskLists'
import { tombstoneKeys } from '../../sync/merge/tombstones'
import { followRetiredChain, type RetiredTaskMap } from '../../sync/retiredIds'
import { isFeedItem, isFetched, type Task, type TombstoneMap } from '../../tasks'
import { changedAt, type Entity, findRecord, splitEntityId } from './entities'

// Why the planner no longer has a row that it once shared. Only a row whose absence is explained is deleted on the server:
// the others are taken for a fault of this device, and brought back.

const propagated = ['retired', 'tombstoned', 'cross-list'] as const
const released = ['payload-excluded', 'routine-rollover'] as const
const suspected = ['stale-tombstone', 'glitch'] as const
type VanishReason = (typeof propagated | typeof released | typeof suspected)[number]

const isOneOf = (reasons: readonly VanishReason[]) => (reason: VanishReason | undefined) =>
  reason !== undefined && reasons.includes(reason)
/** The row is to be deleted on the server. */
export const isPropagated = isOneOf(propagated)
/** The row belongs to the planner, and has to be fetched again. */
export const isSuspected = isOneOf(suspected)

/** A deletion that is this much older than the record's last change still counts. */
const deletionSlackMs = 5000

const retiredIn = (data: SyncData) => (data.retiredTaskIds ?? {}) as RetiredTaskMap

/** In ms; undefined for none. An unreadable one is later than anything. */
function tombstoneOf(data: SyncData, id: string): number | undefined {
  const instants = tombstoneKeys.flatMap(key => {
    const tombstones = (data[key] ?? {}) as TombstoneMap
    return Object.hasOwn(tombstones, id) ? [toInstant(tombstones[id])] : []
  })
  return instants.length > 0
    ? Math.max(...instants.map(at => (Number.isNaN(at) ? Number.POSITIVE_INFINITY : at)))
    : undefined
}

const isTaskPlace = (kind: string) => taskPlaces.some(place => place === kind)
const copiesOf = (data: SyncData, id: string) => taskPlaces.flatMap(place => findRecord(data, place, id) ?? [])

/** What the baseline holds of a row. */
type EntityOf = (entityId: string) => Entity | undefined

function reasonOf(data: SyncData, entityId: string, entity: Entity | undefined): VanishReason {
  const [kind, id] = splitEntityId(entityId)
  const successor = followRetiredChain(retiredIn(data), id)
  if (successor && copiesOf(data, successor).length > 0) return 'retired'
  const deletedAt = tombstoneOf(data, id)
  const lastChange = changedAt(entity?.value)
  if (deletedAt !== undefined && deletedAt >= lastChange - deletionSlackMs) return 'tombstoned'
  if (isTaskPlace(kind) && copiesOf(data, id).length > 0) return 'cross-list'
  if (deletedAt !== undefined) return 'stale-tombstone'
  if (isTaskPlace(kind) && entity) {
    const isExcluded = data.multiUserEnabled === true ? isFetched : isFeedItem
    if (isExcluded(entity.value as Task)) return 'payload-excluded'
  }
  const isOver = kind === 'todayRoutines' && String(entity?._key ?? '') < String(data.routinesDate ?? '')
  return isOver ? 'routine-rollover' : 'glitch'
}

/** `successorTombstoned`: tasks that gave way to one that was itself deleted, by id. These two contradict each other. */
export function classifyVanishedRows(ids: readonly string[], data: SyncData, { entityOf }: { entityOf: EntityOf }) {
  const reasons = new Map(ids.map(entityId => [entityId, reasonOf(data, entityId, entityOf(entityId))]))
  const successorTombstoned = new Map<string, string>()
  for (const [entityId, reason] of reasons) {
    const successor = followRetiredChain(retiredIn(data), splitEntityId(entityId)[1])
    if (successor && isSuspected(reason) && tombstoneOf(data, successor) !== undefined)
      successorTombstoned.set(entityId, successor)
  }
  return { reasons, successorTombstoned }
}

/**
 * When a vanished row was deleted, in ms: never earlier than its last change, or the deletion would not count elsewhere.
 * `entity` is what the baseline holds of it.
 */
export function deletionTimeOf(data: SyncData, entityId: string, entity: Entity | undefined): number {
  const [kind, id] = splitEntityId(entityId)
  const instants = [
    tombstoneOf(data, id) ?? 0,
    toInstant(retiredIn(data)[id]?.retiredAt),
    ...(isTaskPlace(kind) ? copiesOf(data, id).map(changedAt) : []),
    changedAt(entity?.value),
  ]
  return Math.max(...instants.filter(Number.isFinite))
}
