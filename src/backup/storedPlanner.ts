import type { RuzaRecord } from '../ruza'
// biome-ignore lint/style/noRestrictedImports: the feature's index would bring the whole page into the worker
import { ledgerDatabase } from '../ruza/ledger/ledgerDatabase'
import type { StoredTexts } from './backupMembers'

/** All that only the page can read, beside the stored texts. */
export interface PageFacts {
  ledgerOwner: string | null
  /** What the ledger's database is still to take in. */
  waitingDos: RuzaRecord[]
  /** Stands while a restore has still to reach the ledger. */
  restoreMark: string | null
  now: Date
}

/** What a backup is made of in the worker. */
export interface StoredPlanner extends PageFacts {
  texts: StoredTexts
}

export const readLedger = ({ ledgerOwner, waitingDos, restoreMark }: PageFacts) =>
  ledgerDatabase.list(ledgerOwner, waitingDos, restoreMark)
