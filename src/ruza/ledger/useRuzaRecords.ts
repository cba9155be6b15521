import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { reportBusy, useLeaveQuestion } from '../../core'
import type { LedgerOwner } from './ledgerDatabase'
import { createRuzaRecordController } from './recordController'
import { createRuzaRecordStore } from './recordStore'
import { withCopies } from './writes'

/** The ledger of whoever owns the planner when it is mounted. */
export function useRuzaRecords(readOwner: () => LedgerOwner) {
  const [controller] = useState(() => createRuzaRecordController(createRuzaRecordStore(readOwner())))
  const { records, loaded, writable, lacksPast, error, waiting } = useSyncExternalStore(
    controller.subscribe,
    controller.get,
  )

  useEffect(() => {
    const ends = [controller.follow(), reportBusy(() => !controller.isSafe())]
    // The first picture of the planner goes first.
    const timer = setTimeout(controller.load)
    return () => {
      clearTimeout(timer)
      for (const end of ends) end()
    }
  }, [controller])

  useEffect(() => {
    if (error !== null) console.error('[ruza] ledger storage error:', error)
  }, [error])

  useLeaveQuestion(waiting.length > 0 && !controller.isSafe())

  return {
    /** As they are stored. */
    ruzaRecords: records,
    /** With those that the store has yet to take, for all who show them. */
    shownRuzaRecords: useMemo(
      () => (records && waiting.length > 0 ? withCopies(records, waiting) : records),
      [records, waiting],
    ),
    waitingRuzaRecords: waiting,
    ruzaLoaded: loaded,
    ruzaWritable: writable,
    ruzaLacksPast: lacksPast,
    ruzaError: error,
    recordRuza: controller.commit,
    readRuzaWorkingSet: controller.workingSet,
    applyRemoteRuza: controller.applyRemote,
    restoreRuza: controller.restore,
    reloadRuza: controller.load,
    isRuzaStored: controller.isSafe,
  }
}
