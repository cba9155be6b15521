import { inThread } from '../../platform/thread'
import type { LedgerDatabase } from './ledgerDatabase'

/** The window's way to the ledger's database. */
export const ledgerThread = inThread<LedgerDatabase>(
  () => new Worker(new URL('./ledgerWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./ledgerDatabase')).ledgerDatabase,
)
