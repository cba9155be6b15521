/*
 * Joins one snapshot transport, picked by its id, to the sync engine, along with this page's
 * store, clock and lock. Data on their way out pass through `outgoing`, which takes off
 * health-sourced logs where the transport asks for that.
 */
import { getSyncDeviceId } from '../platform/deviceId'
import { observedStore as store } from '../platform/localStore'
import { breathe } from '../platform/pageTime'
import { restoreKey } from './crypto/fileKey'
import type { OpenPlannerSide } from './openPlannerSide'
import { underSharedFileLock } from './sharedFileLock'
import { directAccessTransport } from './snapshot/directAccess/transport'
import { allEnvelopes } from './snapshot/encryptedFiles'
import { createSnapshotSyncEngine } from './snapshot/engine'
import { stripHealthSourcedLogs } from './snapshot/healthLogs'
import { icloudTransport } from './snapshot/icloud'
import type { SnapshotTransport } from './snapshot/transport'

const transports: Record<SnapshotTransport['id'], SnapshotTransport> = {
  icloud: icloudTransport,
  'direct-access': directAccessTransport,
}

interface PageParts
  extends Pick<Parameters<typeof createSnapshotSyncEngine>[0], 'isResting' | 'show' | 'showLastSynced'> {
  id: SnapshotTransport['id']
  side: OpenPlannerSide
}

/** Only a device whose shell offers such a way of syncing fetches this file. */
export function openSnapshotSync({ id, side, ...parts }: PageParts) {
  const transport = transports[id]
  return createSnapshotSyncEngine({
    ...parts,
    transport,
    io: {
      ...side,
      store,
      deviceId: getSyncDeviceId,
      // A new date for each call, so an engine that stays open for days does not go on with the
      // time at which it was opened.
      now: () => new Date(),
      // A transport without the flag gets the very object that was built, not a copy.
      outgoing: data => (transport.stripsHealthLogs ? stripHealthSourcedLogs(data) : data),
      pause: breathe,
    },
    underLock: underSharedFileLock,
    restoreKey,
    allEnvelopes,
  })
}
