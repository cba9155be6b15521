import { pieceByPiece } from '../../lib/longLists'
import { oncePerRecord } from '../../lib/oncePerRecord'
import type { SyncData } from '../../sync/merge/syncData'
import { entityIdOf, idIn, isListKind, type ListKind, notesIn, singletonIdOf } from './entities'

// What differs between two readings of one planner. State is never changed in place: what is the same object is the same.

const piecesOf = oncePerRecord(pieceByPiece((records: object[]) => records))

function recordsById(kind: ListKind, pieces: object[][]): Map<string, object> {
  const idOf = idIn(kind)
  const records = new Map<string, object>()
  for (const record of pieces.flat()) {
    const id = idOf(record)
    if (id !== undefined && !records.has(String(id))) records.set(String(id), record)
  }
  return records
}

/** Only the pieces in which two long lists differ are looked through. */
function listDifferences(kind: ListKind, before: object[], after: object[]) {
  const [former, present] = [piecesOf(before), piecesOf(after)]
  const [known, kept] = [new Set(former), new Set(present)]
  const gone = recordsById(
    kind,
    former.filter(piece => !kept.has(piece)),
  )
  const come = recordsById(
    kind,
    present.filter(piece => !known.has(piece)),
  )
  return {
    changed: [...come].flatMap(([id, record]) => (gone.get(id) === record ? [] : id)),
    vanished: [...gone.keys()].filter(id => !come.has(id)),
  }
}

function mapDifferences(before: Record<string, unknown>, after: Record<string, unknown>) {
  return {
    changed: Object.keys(after).filter(name => before[name] !== after[name]),
    vanished: Object.keys(before).filter(name => !Object.hasOwn(after, name)),
  }
}

interface Changes {
  changed: string[]
  vanished: string[]
}

/** The ids of the rows. A list that `after` lacks is still being read, and says nothing. */
export function changedRows(before: SyncData | null, after: SyncData): Changes {
  const changes = { changed: new Set<string>(), vanished: new Set<string>() }
  const add = (kind: string, { changed, vanished }: Changes) => {
    for (const id of changed) changes.changed.add(entityIdOf(kind, id))
    for (const id of vanished) changes.vanished.add(entityIdOf(kind, id))
  }
  for (const key of Object.keys(after)) {
    const [former, present] = [before?.[key], after[key]]
    if (former === present) continue
    if (isListKind(key)) {
      if (Array.isArray(present)) add(key, listDifferences(key, Array.isArray(former) ? former : [], present))
    } else if (key === 'dailyNotes') add(key, mapDifferences(notesIn(before ?? {}), notesIn(after)))
    else changes.changed.add(singletonIdOf(key))
  }
  return { changed: [...changes.changed], vanished: [...changes.vanished] }
}
