import { listFilter, pieceByPiece } from '../lib/longLists'
import { pickRuzaRecord } from './pickRecord'
import { type RuzaRecord, validateRuzaRecord } from './records'

// The ledger as it is stored, which may hold anything: one bad entry never stops the rest.

interface SingleCopies {
  /** Not examined any further. */
  copies: RuzaRecord[]
  /** Entries without an id, and Dos with copies that can't be compared. */
  brokenCount: number
}

function idOf(record: Partial<RuzaRecord> | null | undefined): string {
  const id: unknown = record?.id
  return typeof id === 'string' ? id.trim() && id : ''
}

function mergeCopies(records: RuzaRecord[]): SingleCopies {
  const picked = new Map<string, RuzaRecord | 'barred'>()
  let brokenCount = 0
  for (const record of records) {
    const id = idOf(record)
    const known = picked.get(id)
    if (!id) brokenCount++
    if (!id || known === 'barred') continue
    try {
      picked.set(id, known ? pickRuzaRecord(known, record) : record)
    } catch {
      picked.set(id, 'barred')
      brokenCount++
    }
  }
  return { copies: [...picked.values()].filter(record => record !== 'barred'), brokenCount }
}

const orderOf = pieceByPiece((records: RuzaRecord[]) => {
  const ids = records.map(idOf)
  return { first: ids[0] ?? '', last: ids.at(-1) ?? '', isSorted: ids.every((id, at) => id > (ids[at - 1] ?? '')) }
})

/** The ledger is written sorted by id, with each id once: then it is the answer itself. */
export function singleCopies(records: unknown): SingleCopies {
  if (!Array.isArray(records)) return { copies: [], brokenCount: 1 }
  const pieces = orderOf(records)
  const isSorted = pieces.every(({ first, isSorted }, at) => isSorted && first > (pieces[at - 1]?.last ?? ''))
  return isSorted ? { copies: records, brokenCount: 0 } : mergeCopies(records)
}

export const isLive = (record: RuzaRecord) => validateRuzaRecord(record).ok && !record.deleted

const validOnes = listFilter((record: RuzaRecord) => validateRuzaRecord(record).ok)
const liveOnes = listFilter(isLive)

/** One valid copy of each Do that isn't deleted, and how many entries were left out as invalid. */
export function collectLiveRuzaRecords(records: unknown): { liveRecords: RuzaRecord[]; invalidRecordCount: number } {
  const { copies, brokenCount } = singleCopies(records)
  const invalidRecordCount = brokenCount + copies.length - validOnes(copies).length
  return { liveRecords: liveOnes(copies), invalidRecordCount }
}
