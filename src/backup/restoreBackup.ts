import { type Account, replaceStoredTexts } from '../accounts'
import { householdTexts } from '../household'
import { repeatEventsSince } from '../intents'
import { isMap } from '../lib/isMap'
import { mayWrite, observedStore } from '../platform/localStore'
import type { RuzaRecord, WriteTexts } from '../ruza'
import { sharingOf } from '../sync'
import { marksOfRestore } from '../syncServer'
import type { StoredTexts } from './backupMembers'
import { dosLeftToOthers } from './leaveToOthers'
import { parseStored } from './parseStored'
import { type Backup, readBackup } from './readBackup'
import { type Moment, withRestoredDoStamps } from './restoredStamps'
import { type BackupSource, isFromHistory, isInUse, restoredTexts } from './restoredTexts'
import { settleWithSync } from './settleWithSync'
import { readStoredTexts } from './storedTexts'

// The one way in which a backup comes back: all texts in one step while no planner is on screen, and the ledger with them.

/** The ledger of the planner on screen. */
export interface Ledger {
  /** As it stands, with what other windows have written. */
  reloadRuza(): Promise<{ loaded: boolean; error: string | null }>
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  /** Together with the texts that `write` has to write. Answers whether it did. */
  restoreRuza(
    records: RuzaRecord[],
    write: WriteTexts,
  ): Promise<{ ok: true; value: boolean } | { ok: false; error: string }>
}

interface RestoreParts extends Pick<Account, 'reloadLocal'>, Ledger {
  /** Why an empty backup does not replace a full planner. */
  emptyText: string
  /** Asks whether to go on without the records that no screen could show. */
  mayLeaveOut(count: number): Promise<boolean>
  failureText(error: unknown): string
}

const taskCount = (lists: unknown[]) =>
  lists.reduce<number>((sum, list) => sum + (Array.isArray(list) ? list.length : 0), 0)

function isEmptying({ data }: Backup, stored: StoredTexts): boolean {
  const own = ['dar-adarave-tasks', 'dar-adarave-unscheduled'].map(key => parseStored(stored[key]))
  return taskCount([data.tasks, data.unscheduledTasks]) === 0 && taskCount(own) > 0
}

/** The ledger that the backup brings; null leaves it as it is. */
async function restoredDos({ data }: Backup, ledger: Ledger, moment: Moment): Promise<RuzaRecord[] | null> {
  if (!data.ruzaRecords) return null
  const { error } = await ledger.reloadRuza()
  const own = ledger.readRuzaWorkingSet()
  if (!own) throw new Error(`RUZA ledger: ${error}`)
  const records = (data.ruzaRecords as RuzaRecord[]).filter(isMap)
  const isNew = own.length === 0 && !isInUse(readStoredTexts())
  return isNew ? records : withRestoredDoStamps(dosLeftToOthers(records, own, householdTexts()), own, moment)
}

/**
 * Answers whether everything was restored: then the page has to begin anew. Else nothing has changed. It fails with what
 * was wrong from the start; what goes wrong later is told by the planner that follows.
 */
export async function restoreBackup(document: unknown, source: BackupSource, parts: RestoreParts): Promise<boolean> {
  const now = new Date()
  const backup = readBackup(document)
  if (isFromHistory(source) && isEmptying(backup, readStoredTexts())) throw new Error(parts.emptyText)
  if (backup.leftOutCount > 0 && !(await parts.mayLeaveOut(backup.leftOutCount))) return false
  if (!mayWrite()) throw new Error('This window may not write')
  const moment = { now, sharing: sharingOf(observedStore) }
  const records = await restoredDos(backup, parts, moment)

  let isRestored = false
  function write(ledgerTexts: Parameters<WriteTexts>[0]): boolean {
    parts.reloadLocal(() => {
      // The planner has stored its last edits by now.
      const stored = { ...householdTexts(), ...readStoredTexts() }
      const restored = restoredTexts(backup, { source, stored, ...moment })
      replaceStoredTexts({ ...restored, ...ledgerTexts, ...marksOfRestore(now) }, now)
      settleWithSync(stored, readStoredTexts())
      isRestored = true
    }, parts.failureText)
    return isRestored
  }
  if (records) {
    const result = await parts.restoreRuza(records, write)
    if (!result.ok) throw new Error(`RUZA ledger: ${result.error}`)
  } else write({})
  if (isRestored) await repeatEventsSince(backup.madeAt)
  return isRestored
}
