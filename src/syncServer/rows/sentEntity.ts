import { pruneTombstones } from '../../sync/merge/pruneTombstones'
import { tombstoneFence } from '../../sync/merge/tombstones'
import type { DailyNote } from '../../tasks'
import type { Entity } from './entities'
import { lineageOf, type NoteLineages } from './noteLineage'

interface Sending {
  lineages: NoteLineages
  deviceId: string
  now: Date
}

/** What is sent of an entity: a note with its lineage, deleted tasks without those of long ago. */
export function entityToSend(entity: Entity, { lineages, deviceId, now }: Sending): Entity {
  const { _kind: kind, _key: key, value } = entity
  if (!key || value == null) return entity
  if (kind === 'dailyNotes')
    return { ...entity, _extra: { seen: lineageOf(key, value as DailyNote, lineages, deviceId) } }
  if (kind !== 'singleton' || key !== 'deletedTaskIds') return entity
  // Each task's row tells by itself that it was deleted, and this list grows for years.
  const fence = tombstoneFence(now.getTime())
  return { ...entity, value: pruneTombstones({ [key]: value }, fence, fence)[key] }
}
