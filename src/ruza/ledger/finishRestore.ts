import { readText, unobservedStore } from '../../platform/localStore'
import { hasLocks, underLock } from '../../platform/locks'
import type { LedgerDatabase } from './ledgerDatabase'

// A restore replaces the ledger and the planner's texts, which stand in different stores. So the new ledger is laid aside
// first; then the texts are written in one step, with a mark; from there it only leads forward, also if the page closes.

export const restoreMarkKey = 'tolvane-ruza-restored'

export const readRestoreMark = () => readText(restoreMarkKey)

/** Whoever wants to read the ledger meanwhile waits. */
export const whileRestoring = <T>(work: () => Promise<T>) => underLock('tolvane-ruza-restore', work)

/** With its mark, what was laid aside becomes the ledger; without one, it is thrown away. */
export async function finishRestore(database: LedgerDatabase): Promise<void> {
  const mark = readRestoreMark()
  // Where there are no locks, another window may be about to write it.
  if (mark === null && !hasLocks()) return
  await database.settleRestore(mark)
  if (mark !== null) unobservedStore.remove(restoreMarkKey)
}
