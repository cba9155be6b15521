import type { VaultDbSync } from '../engine/round'

declare global {
  /** Mends a sync from the browser's console. */
  var __tolvane: ConsoleHandle | undefined
}

interface ConsoleHandle {
  purgeVaultRow(entityId: unknown): boolean
  resyncVault(): Promise<void>
}

export const createConsoleHandle = (
  rounds: Pick<VaultDbSync, 'markDirty' | 'dbSyncCycle'>,
  resetState: () => Promise<void>,
): ConsoleHandle => ({
  /** Sends the row as this device has it; what it doesn't have is deleted on the server. */
  purgeVaultRow(entityId) {
    const id = String(entityId)
    if (!/^[a-z]+:./i.test(id)) {
      console.warn('[tolvane] purgeVaultRow: expected "<kind>:<id>", e.g. tasks:obsidian-tl-xxxxxxxx')
      return false
    }
    rounds.markDirty(id)
    console.info('[tolvane] purgeVaultRow: marked dirty, running a sync cycle:', id)
    rounds.dbSyncCycle({ isAsked: true })
    return true
  },
  /** Fetches and sends all rows anew. */
  async resyncVault() {
    await resetState()
    await rounds.dbSyncCycle({ isAsked: true })
  },
})
