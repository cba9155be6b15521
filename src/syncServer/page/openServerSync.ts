import { runAfter } from '../../platform/pageTime'
import type { OpenPlannerSide } from '../../sync/openPlannerSide'
import { resetVaultDbSyncState } from '../engine/resetVaultDbSyncState'
import { createVaultDbSync } from '../engine/vaultDbSync'
import { createConsoleHandle } from './consoleHandle'
import { createServerSync, type ServerSyncParts } from './serverSync'

export interface PageParts extends Pick<ServerSyncParts, 'show' | 'showLastSynced' | 'tellSkipped'> {
  side: OpenPlannerSide
}

/** The sync of this page with the server. Only a device that has one fetches this file. */
export const openServerSync = ({ side, ...parts }: PageParts) =>
  createServerSync({
    ...parts,
    runAfter,
    openDriver: reports => createVaultDbSync({ ...side, ...reports }),
    offerHandle(driver) {
      globalThis.__tolvane = driver ? createConsoleHandle(driver, () => resetVaultDbSyncState()) : undefined
    },
  })

export { saveConnection } from '../settings/saveConnection'
