import { pruneTombstones } from '../../sync/merge/pruneTombstones'
import { tombstoneFence, tombstoneKeys } from '../../sync/merge/tombstones'
import type { DailyNote } from '../../tasks'
import { type Entity, entityIdOf, idIn, isListKind, singletonIdOf, splitEntityId } from './entities'
import { originOf } from './joinedWords'
import { lineageOf, type NoteLineages } from './noteLineage'
import type { RowMerge } from './rowMerge'

interface Sending extends Pick<RowMerge, 'entityOf'> {
  lineages: NoteLineages
  deviceId: string
  now: Date
}

/** What is sent of an entity: notes and records with what went into them, deleted tasks without those of long ago. */
export function entityToSend(entity: Entity, { lineages, deviceId, now, entityOf }: Sending): Entity {
  const { _kind: kind, _key: key, value } = entity
  if (isListKind(kind)) {
    const origin = originOf(entityIdOf(kind, String(idIn(kind)(value as object))), entityOf)
    return origin ? { ...entity, _extra: origin } : entity
  }
  if (!key || value == null) return entity
  if (kind === 'dailyNotes')
    return { ...entity, _extra: { seen: lineageOf(key, value as DailyNote, lineages, deviceId) } }
  if (kind !== 'singleton' || key !== 'deletedTaskIds') return entity
  // Each task's row tells by itself that it was deleted, and this list grows for years.
  const fence = tombstoneFence(now.getTime())
  return { ...entity, value: pruneTombstones({ [key]: value }, fence, fence)[key] }
}

/**
 * Of the rows to be sent, the lists of deletions that name a record which is back, and among them. Whoever heard of the deletion
 * first would delete what they have typed into the record.
 */
export function deletionsOfReturned(rows: ReadonlyMap<string, Entity>): Map<string, Entity> {
  const ids = new Set([...rows.keys()].map(entityId => splitEntityId(entityId)[1]))
  const lists = tombstoneKeys.flatMap((key): [string, Entity][] => {
    const list = rows.get(singletonIdOf(key))
    return list && Object.keys(list.value ?? {}).some(id => ids.has(id)) ? [[singletonIdOf(key), list]] : []
  })
  return new Map(lists)
}
