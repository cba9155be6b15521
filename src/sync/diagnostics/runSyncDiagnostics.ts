/*
 * Gathers one report on sync as this device finds it: the platform, the stored state of each
 * transport, and the files in iCloud and in the direct access folder. For those two, the file's
 * text becomes facts plus its parsed content, and the content goes on to a trial merge against the
 * local payload. Both sides pass through withoutLogins before they are compared. A transport that
 * this platform lacks is null in the report, while a trial merge that throws becomes a failed dry
 * run, so that the rest of the report still comes out.
 */
import { isMap } from '../../lib/isMap'
import { desktopBridge, isIosShell, phoneBridge } from '../../platform/bridges'
import { syncDeviceIdKey } from '../../platform/deviceId'
import { observedStore as store } from '../../platform/localStore'
import { askShell, errorText, messageOf } from '../../platform/shellAnswers'
import { withoutLogins } from '../calendarLogins'
import { getSyncPassphrase, hasEncryptionReady } from '../crypto/fileKey'
import type { SyncData } from '../merge/syncData'
import { openFile, type PlannerSide } from '../roundSteps'
import { icloudPlace, readSharedFile } from '../sharedFile'
import { listConflictCopies, readLastConflictSweep } from '../snapshot/conflictCopies'
import { directAccessTransport } from '../snapshot/directAccess/transport'
import { dryRunMerge, failedDryRun } from '../snapshot/dryRunMerge'
import { stripHealthSourcedLogs } from '../snapshot/healthLogs'
import { isIcloudSyncEnabled } from '../snapshot/icloud'
import { mergeOptionsFor } from '../snapshot/lineage'
import { describeOpenedSnapshot, describeSnapshotFile, type SeenSnapshot } from './snapshotFacts'
import { summarizeLocalTasks, summarizeVault, summarizeWebdav } from './storedTransports'

// What this device sees in every way of syncing. The check reads, and changes nothing.

interface DiagnosticsParts {
  planner: Pick<PlannerSide, 'buildSyncPayload'>
  /**
   * Handed over as functions, so that each trial merge takes the time and the retention that hold
   * when it runs.
   */
  retentionDays(): number
  now(): Date
  roster: Parameters<typeof listConflictCopies>[1]
}

const platformNames: Record<string, string> = { darwin: 'macos', win32: 'windows', linux: 'linux' }

/**
 * The iOS test has to come first, since a phone bridge with iCloudAvailable would also pass the
 * Android test below. On a desktop, 'win32' becomes 'windows', and a platform missing from the
 * table keeps its own name. Without any bridge the answer is 'web'.
 */
function detectPlatform(): string {
  if (isIosShell() || phoneBridge()?.iCloudAvailable) return 'ios'
  if (phoneBridge()) return 'android'
  const platform = desktopBridge()?.platform
  return platform ? (platformNames[platform] ?? platform) : 'web'
}

interface ContainerFacts {
  /** Null where nobody can tell. */
  available: boolean | null
  /** The shell's own words. */
  raw: string | null
  error: string | null
}

function probeContainer(): ContainerFacts {
  // Declared outside the try, so that an answer which can't be parsed still reaches the report
  // beside the parser's message.
  let raw: string | null = null
  try {
    raw = phoneBridge()?.iCloudAvailable?.() ?? null
    if (raw === null) return { available: null, raw, error: null }
    const { available, error } = JSON.parse(raw)
    // An error in the answer outweighs available: {"available":true,"error":"x"} counts as not
    // available. Anything but a literal true counts as false, too.
    return { available: !error && available === true, raw, error: error ? String(error) : null }
  } catch (error) {
    return { available: null, raw, error: messageOf(error) }
  }
}

type Outgoing = (data: SyncData) => SyncData

/** The merge that the next round would make, on trial. Null without anything to merge. */
function tryMerge({ content }: SeenSnapshot, place: string, parts: DiagnosticsParts, outgoing?: Outgoing) {
  // Content is null for an unreadable file, and also for an encrypted one that was not opened, so
  // neither gets a trial merge.
  if (!isMap(content?.data)) return null
  // Read once, so that the payload and the merge options share the same moment.
  const now = parts.now()
  let local: SyncData
  try {
    // Has a try of its own, so that the 'payload:' prefix tells a failure to build the local side
    // from a failure of the merge.
    local = withoutLogins(parts.planner.buildSyncPayload(now).data)
  } catch (error) {
    return failedDryRun(`payload: ${messageOf(error)}`)
  }
  try {
    const { file } = openFile(content)
    // The lineage comes from what the store keeps under this place, so the place must belong to
    // the transport whose file was read.
    const lineage = mergeOptionsFor(readSharedFile(store, place), file, store.read(syncDeviceIdKey) ?? '')
    const options = { ...lineage, now: now.getTime(), retentionDays: parts.retentionDays() }
    return dryRunMerge({ local, remote: withoutLogins(file.data), options, outgoing })
  } catch (error) {
    return failedDryRun(messageOf(error))
  }
}

/** Null where this platform has no iCloud. */
async function seeIcloud(parts: DiagnosticsParts) {
  const [phone, desktop] = [phoneBridge(), desktopBridge()]
  const isMac = desktop?.platform === 'darwin' && Boolean(desktop.readICloud)
  if (!phone?.iCloudAvailable && !isMac) return null
  const read = () => (isMac ? desktop.readICloud?.() : phone?.readICloudSync?.())
  // A rejected call is turned into text as well, and so takes the same path through
  // describeSnapshotFile as a file's content.
  const text = await askShell(read).catch(error => errorText(messageOf(error)))
  const seen = describeSnapshotFile(text ?? null)
  return {
    container: probeContainer(),
    snapshot: seen.snapshot,
    syncEnabled: isIcloudSyncEnabled(),
    lastSynced: store.read(icloudPlace),
    merge: tryMerge(seen, icloudPlace, parts, stripHealthSourcedLogs),
  }
}

/** Null where no shell offers a folder. */
async function seeDirectAccess(parts: DiagnosticsParts) {
  const transport = directAccessTransport
  if (!transport.isSupported()) return null
  const { status, connected, name, enabled, encrypt, pickError, roster, events } = transport.getSnapshot()
  // Unlike the iCloud file, this one is decrypted if a key of this device opens it. Without a
  // connection nothing is read, and conflicts, lastSweep, snapshot and merge are all null.
  const seen = connected ? await describeOpenedSnapshot(await transport.read()) : null
  return {
    ...{ status, name, enabled, encrypt, pickError, roster, events },
    keyReady: hasEncryptionReady() || getSyncPassphrase() !== null,
    native: await transport.probeStatus(),
    conflicts: connected ? await listConflictCopies(transport, parts.roster) : null,
    lastSweep: connected ? readLastConflictSweep(store, transport) : null,
    snapshot: seen?.snapshot ?? null,
    merge: seen && tryMerge(seen, transport.lastSyncedKey, parts),
  }
}

export type SyncDiagnostics = Awaited<ReturnType<typeof runSyncDiagnostics>>

/**
 * The awaits stand inside the object literal, so the parts are gathered one after another, and the
 * folder is read only after iCloud has answered.
 */
export const runSyncDiagnostics = async (parts: DiagnosticsParts) => ({
  platform: detectPlatform(),
  icloud: await seeIcloud(parts),
  webdav: summarizeWebdav(),
  vault: summarizeVault(),
  local: summarizeLocalTasks(),
  directAccess: await seeDirectAccess(parts),
})
