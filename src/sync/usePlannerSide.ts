import { useRef, useState } from 'react'
import { type StoredSlice, useCommands } from '../core'
import type { RuzaRecord } from '../ruza'
import type { SaveBackup } from './deletionGuard'
import type { OpenPlannerSide } from './openPlannerSide'
import { useNotedEdits } from './useNotedEdits'

export interface PlannerSideInput {
  /** What the planner keeps, and the settings that travel. */
  slices: StoredSlice[]
  takeIn(step: () => void): boolean
  ruzaLoaded: boolean
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  applyRemoteRuza(records: RuzaRecord[]): Promise<unknown>
  syncRetentionDays: number
  /** Answers the keys whose change the store has refused. */
  saveData(): string[]
  isRuzaStored(): boolean
  saveBackupBeforeSync: SaveBackup
  isMeUnknownNow(): boolean
}

/** The planner as other devices see it. */
export function usePlannerSide(input: PlannerSideInput) {
  const { slices, isMeUnknownNow } = input
  useNotedEdits(slices)
  /** How often the ledger is still taking in what has come. */
  const ledgerTurns = useRef(0)
  const { takeIn, saveBackup, retentionDays, isStored, isRemoteApply, ...ledger } = useCommands({
    now: () => (input.ruzaLoaded ? input.readRuzaWorkingSet() : undefined),
    take(records: unknown) {
      ledgerTurns.current++
      input.applyRemoteRuza(records as RuzaRecord[]).finally(() => ledgerTurns.current--)
    },
    isRemoteApply: () => ledgerTurns.current > 0,
    takeIn: input.takeIn,
    saveBackup: input.saveBackupBeforeSync,
    retentionDays: () => input.syncRetentionDays,
    isStored: () => input.saveData().length === 0 && input.isRuzaStored(),
  })

  const [fetchPlannerSide] = useState(() => {
    let side: Promise<OpenPlannerSide> | undefined
    async function open() {
      const { openPlannerSide } = await import('./openPlannerSide')
      return openPlannerSide({ slices, ledger, takeIn, saveBackup, retentionDays, isStored, isMeUnknownNow })
    }
    /** Fails when the code for it can't be fetched now. */
    return () => {
      side ??= open().catch(error => {
        side = undefined
        throw error
      })
      return side
    }
  })
  return { fetchPlannerSide, isRemoteApply }
}
