/*
 * Sends single edited records to the ledger and follows each until it is stored, has lost or is
 * refused. The write command marks a record as pending and passes the ledger's answer to settle,
 * which updates the pending list and the conflict flag. A held write outlives its promise: it
 * stays pending until the effect finds, in a later list of records, that it was stored or
 * superseded.
 */
import { useEffect } from 'react'
import { useCommands, useSharedState } from '../core'
import { doWriteStatus } from './doWriting'
import type { RuzaWriteResult } from './ledger/recordController'
import { sameRecordData } from './pickRecord'
import { type RuzaRecord, validateRuzaRecord } from './records'

interface RecordWriterInput {
  records: RuzaRecord[]
  recordRuza(records: RuzaRecord[], replaced: RuzaRecord[]): Promise<RuzaWriteResult>
  /** Called once for each write that was accepted. */
  onWritten(previous: RuzaRecord | null, written: RuzaRecord): void
}

interface PendingWrite {
  record: RuzaRecord
  /** The ledger keeps it until it can be stored. */
  isHeld: boolean
}

/** Writes single Dos for a view, which is told of those that are still on their way, and when one has lost. */
export function useRuzaRecordWriter({ records, recordRuza, onWritten }: RecordWriterInput) {
  const [pending, setPending] = useSharedState<PendingWrite[]>([])
  const [conflict, setConflict] = useSharedState(false)
  // Goes by object identity, so only this very write is taken out.
  const withoutWrite = (record: RuzaRecord) => (writes: PendingWrite[]) =>
    writes.filter(write => write.record !== record)

  useEffect(() => {
    for (const { record, isHeld } of setPending.now()) {
      // Writes that are not held are left alone, since settle still waits for their answer.
      const status = isHeld ? doWriteStatus(record, records) : 'pending'
      if (status !== 'pending') setPending(withoutWrite(record))
      if (status === 'superseded') setConflict(true)
    }
  }, [records])

  const { settle } = useCommands({
    /** By the ledger as it is when the answer comes. */
    settle(previous: RuzaRecord | null, record: RuzaRecord, result: RuzaWriteResult): RuzaWriteResult {
      const isHeld = !result.ok && result.held === true
      const status = result.ok || isHeld ? doWriteStatus(record, result.ok ? result.value : records) : 'refused'
      // Taken out in every case and put back only as held, so that a record never has two entries.
      setPending(withoutWrite(record))
      if (isHeld && status === 'pending') setPending(writes => [...writes, { record, isHeld }])
      if (status === 'superseded' || (!result.ok && result.error === 'recordChanged')) {
        setConflict(true)
        // An ok whose records hold a newer version means that this edit lost, so the caller gets
        // recordChanged instead.
        return result.ok ? { ok: false, error: 'recordChanged' } : result
      }
      if (status === 'refused') return result
      // The record is accepted by now; an error in the callback must not make the write look
      // failed.
      try {
        onWritten(previous, record)
      } catch (error) {
        console.error('[ruza] undo step not recorded:', error)
      }
      return result
    },
  })

  const { write } = useCommands({
    async write([record, ...others]: RuzaRecord[]): Promise<RuzaWriteResult> {
      if (!record || others.length > 0 || !validateRuzaRecord(record).ok)
        throw new TypeError('A view edit submits one canonical Do record')
      if (setPending.now().some(write => write.record.id === record.id)) return { ok: false, error: 'pending' }
      const previous = records.find(({ id }) => id === record.id) ?? null
      // An unchanged record counts as written without a call to the ledger, and an earlier
      // conflict stays on show.
      if (sameRecordData(previous, record)) return { ok: true, value: records }
      setPending(writes => [...writes, { record, isHeld: false }])
      setConflict(false)
      try {
        return settle(previous, record, await recordRuza([record], previous ? [previous] : []))
      } catch (error) {
        // Otherwise the id would stay pending and later writes of it would be turned away.
        setPending(withoutWrite(record))
        throw error
      }
    },
  })
  return { write, pendingIds: pending.map(({ record }) => record.id), conflict }
}
