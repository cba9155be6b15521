import type { StoredSlice } from '../core'
import { observedStore as store } from '../platform/localStore'
import { setRecordsAside } from '../platform/setAside'
import { createDeletionGuard, type SaveBackup } from './deletionGuard'
import { ledgerKey, type PlannerPart } from './payload/payloadTable'
import { createPlannerData } from './payload/plannerData'
import type { PlannerSide } from './roundSteps'

interface PageParts {
  slices: StoredSlice[]
  ledger: Omit<PlannerPart, 'key'>
  takeIn: PlannerSide['takeIn']
  saveBackup: SaveBackup
  retentionDays(): number
  /** Whether the store has all that the planner holds. */
  isStored(): boolean
  /** Whether it is still to be said who of a household uses this device. */
  isMeUnknownNow(): boolean
}

export type OpenPlannerSide = ReturnType<typeof openPlannerSide>

/** The planner of this page, for every way of syncing. Only a device that syncs fetches this file. */
export const openPlannerSide = ({ slices, ledger, takeIn, saveBackup, ...others }: PageParts) => ({
  planner: {
    ...createPlannerData([...slices, { key: ledgerKey, ...ledger }], store),
    takeIn,
    guard: createDeletionGuard({ store, now: () => new Date(), saveBackup }),
  },
  ...others,
  /** Keeps records that no screen can show. */
  keepOdd(key: string, records: unknown[]): void {
    if (!setRecordsAside(key, records)) throw new DOMException('No room for odd records', 'QuotaExceededError')
  },
})
