import { type Account, replaceStoredTexts } from '../accounts'
import { repeatEventsSince } from '../intents'
import { isMap } from '../lib/isMap'
import { mayWrite, observedStore } from '../platform/localStore'
import type { RuzaRecord } from '../ruza'
import { forgetSharedFile, noteEdits } from '../sync'
import { isVaultSyncEnabled, resetVaultDbSyncState } from '../syncServer'
import type { DailyNotes } from '../tasks'
import type { StoredTexts } from './backupMembers'
import { parseMap, parseStored } from './parseStored'
import { type Backup, readBackup } from './readBackup'
import { withRestoredDoStamps } from './restoredStamps'
import { type BackupSource, isFromHistory, isInUse, restoredTexts } from './restoredTexts'
import { readStoredTexts } from './storedTexts'

// The one way in which a backup comes back: the ledger first, then all texts in one step while no planner is on screen.

/** The ledger of the planner on screen. */
export interface Ledger {
  /** As it stands, with what other windows have written. */
  reloadRuza(): Promise<{ loaded: boolean; error: string | null }>
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  restoreRuza(records: RuzaRecord[]): Promise<{ ok: true } | { ok: false; error: string }>
}

interface RestoreParts extends Pick<Account, 'reloadLocal'>, Ledger {
  /** Why an empty backup does not replace a full planner. */
  emptyText: string
  failureText(error: unknown): string
}

const cloudSyncKey = 'dar-adarave-cloud-sync-config'
const dailyNotesKey = 'dar-adarave-daily-notes'

const placeFields = ['provider', 'nextcloudUrl', 'webdavUrl', 'username', 'syncFolder']

/** What the device knows of the file that it shares with others has to fit what it holds from now on. */
function settleWithSync(before: StoredTexts, after: StoredTexts): void {
  const [config, restored] = [before, after].map(texts => parseMap(texts[cloudSyncKey]))
  if (placeFields.some(field => (config?.[field] ?? '') !== (restored?.[field] ?? ''))) forgetSharedFile(observedStore)
  const [notes, restoredNotes] = [before, after].map(texts => parseMap(texts[dailyNotesKey]) as DailyNotes)
  noteEdits(observedStore, notes ?? {}, restoredNotes ?? {})
}

const taskCount = (lists: unknown[]) =>
  lists.reduce<number>((sum, list) => sum + (Array.isArray(list) ? list.length : 0), 0)

function isEmptying({ data }: Backup, stored: StoredTexts): boolean {
  const own = ['dar-adarave-tasks', 'dar-adarave-unscheduled'].map(key => parseStored(stored[key]))
  return taskCount([data.tasks, data.unscheduledTasks]) === 0 && taskCount(own) > 0
}

/** Puts the backup's Dos into the ledger. Answers how to bring back those that were there. */
async function restoreLedger({ data }: Backup, ledger: Ledger, now: Date): Promise<() => Promise<unknown>> {
  if (!data.ruzaRecords) return async () => {}
  const { error } = await ledger.reloadRuza()
  const own = ledger.readRuzaWorkingSet()
  if (!own) throw new Error(`RUZA ledger: ${error}`)
  const records = (data.ruzaRecords as RuzaRecord[]).filter(isMap)
  const isNew = own.length === 0 && !isInUse(readStoredTexts())
  const result = await ledger.restoreRuza(isNew ? records : withRestoredDoStamps(records, own, now))
  if (!result.ok) throw new Error(`RUZA ledger: ${result.error}`)
  return () => ledger.restoreRuza(own)
}

/**
 * Answers whether everything was restored: then the page has to begin anew. Else nothing has changed. It fails with what
 * was wrong from the start; what goes wrong later is told by the planner that follows.
 */
export async function restoreBackup(document: unknown, source: BackupSource, parts: RestoreParts): Promise<boolean> {
  const now = new Date()
  const backup = readBackup(document)
  if (isFromHistory(source) && isEmptying(backup, readStoredTexts())) throw new Error(parts.emptyText)
  if (!mayWrite()) throw new Error('This window may not write')
  const bringLedgerBack = await restoreLedger(backup, parts, now)
  let isRestored = false
  parts.reloadLocal(() => {
    // The planner has stored its last edits by now.
    const stored = readStoredTexts()
    replaceStoredTexts(restoredTexts(backup, { source, stored, now }), now)
    settleWithSync(stored, readStoredTexts())
    isRestored = true
  }, parts.failureText)
  if (!isRestored) {
    await bringLedgerBack()
    return false
  }
  await repeatEventsSince(backup.madeAt)
  if (isVaultSyncEnabled()) await resetVaultDbSyncState()
  return true
}
