import type { StoredSlice } from '../core'
import { observedStore as store } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { breathe, later } from '../platform/pageTime'
import { setRecordsAside } from '../platform/setAside'
import { ledgerKey, type PlannerPart } from './payload/payloadTable'
import { createPlannerData } from './payload/plannerData'
import { type CloudSyncConfig, syncFileProviders } from './webdav/providers'
import { createCloudSync, type RoundParts } from './webdav/round'
import { readCloudSyncConfig, storeCloudSyncConfig } from './webdav/storedConfig'

interface PageParts extends Pick<RoundParts, 'retentionDays' | 'isResting' | 'show'> {
  slices: StoredSlice[]
  ledger: Omit<PlannerPart, 'key'>
  takeIn: RoundParts['planner']['takeIn']
  onConfig(config: CloudSyncConfig): void
}

/** The sync of this page. Whatever only a device with a sync needs is fetched with this file. */
export const openCloudSync = ({ slices, ledger, takeIn, onConfig, ...parts }: PageParts) =>
  createCloudSync({
    ...parts,
    store,
    planner: { ...createPlannerData([...slices, { key: ledgerKey, ...ledger }], store), takeIn },
    keepOdd(key, records) {
      if (!setRecordsAside(key, records)) throw new DOMException('No room for odd records', 'QuotaExceededError')
    },
    pause: breathe,
    provider: ({ provider }) => syncFileProviders[provider],
    readConfig: readCloudSyncConfig,
    async storeConfig(next) {
      await storeCloudSyncConfig(next)
      onConfig(next)
    },
    underLock: work => underLock('tolvane-shared-file', work),
    later,
    now: () => new Date(),
    random: Math.random,
  })
