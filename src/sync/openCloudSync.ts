/*
 * Binds the engine of `createCloudSync` to this page: its store, clock, device id, shared lock and
 * stored configuration. The planner side and the callbacks for display come from the caller and
 * are passed on as they are.
 */
import { getSyncDeviceId } from '../platform/deviceId'
import { observedStore as store } from '../platform/localStore'
import { breathe, runAfter } from '../platform/pageTime'
import type { OpenPlannerSide } from './openPlannerSide'
import { underSharedFileLock } from './sharedFileLock'
import { type CloudSyncParts, createCloudSync } from './webdav/cloudSync'
import { type CloudSyncConfig, syncFileProviders } from './webdav/providers'
import { readCloudSyncConfig, storeCloudSyncConfig } from './webdav/storedConfig'

interface PageParts extends OpenPlannerSide, Pick<CloudSyncParts, 'isResting' | 'show'> {
  onConfig(config: CloudSyncConfig): void
}

/** The sync of this page. Whatever only a device with a sync needs is fetched with this file. */
export const openCloudSync = ({ onConfig, ...parts }: PageParts) =>
  createCloudSync({
    ...parts,
    store,
    pause: breathe,
    provider: ({ provider }) => syncFileProviders[provider],
    deviceId: getSyncDeviceId,
    readConfig: readCloudSyncConfig,
    // The configuration is stored before the page hears of it. If the write fails, the promise
    // rejects here and `onConfig` is not called.
    async storeConfig(next) {
      await storeCloudSyncConfig(next)
      onConfig(next)
    },
    underLock: underSharedFileLock,
    runAfter,
    now: () => new Date(),
    random: Math.random,
  })
