/*
 * Joins the page's planner, screens and timers to the sync with the server. The engine's rounds
 * are built from the planner's side and the reports that createServerSync listens to, while the
 * screen callbacks go straight through.
 */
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
    // Reports are spread last, so they win over anything of the same name in side.
    openRounds: reports => createVaultDbSync({ ...side, ...reports }),
    offerHandle(rounds) {
      // The global goes once the rounds are withdrawn, so nobody can start a cycle on disposed
      // ones.
      globalThis.__tolvane = rounds ? createConsoleHandle(rounds, () => resetVaultDbSyncState()) : undefined
    },
  })

export { saveConnection, tryPassphrase } from '../settings/saveConnection'
