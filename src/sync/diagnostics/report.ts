import { formatByteCount } from '../../lib/byteSize'
import type { LocationStatus } from '../../platform/bridges'
import type { SweepRecord } from '../snapshot/conflictCopies'
import type { MergeReport } from '../snapshot/dryRunMerge'
import type { SyncDiagnostics } from './runSyncDiagnostics'
import type { SnapshotFacts } from './snapshotFacts'
import type { VaultSummary } from './storedTransports'

// The facts of a check as plain text, for whoever helps. It is read in English, whatever the language of the planner.

const none = '(none)'

const line = (label: string, value: unknown) => `${`${label}:`.padEnd(16)} ${value ?? none}`
const detail = (label: string, value: unknown) => line(`  ${label}`, value)
const moved = (lines: string[]) => lines.map(text => `  ${text}`)

const onOff = (isOn: boolean) => (isOn ? 'on' : 'off')
const loudYes = (flag: boolean) => (flag ? 'YES' : 'no')
const loudNo = (flag: boolean) => (flag ? 'yes' : 'NO')

function snapshotLines({ state, bytes, lastModified, taskCount, inboxCount, error }: SnapshotFacts): string[] {
  const isSeen = state === 'present' || bytes > 0
  return [
    ...(isSeen
      ? [
          detail('size', formatByteCount(bytes)),
          detail('lastModified', lastModified),
          detail('tasks/inbox', `${taskCount ?? none} / ${inboxCount ?? none}`),
        ]
      : []),
    ...(error ? [detail('error', error)] : []),
  ]
}

/** Which steps a merge asks for although they would change nothing. */
export function idleFlagsOf({ flagWithoutDiff, writeFlagWithoutDiff, applyFlagWithoutDiff }: MergeReport) {
  if (!flagWithoutDiff) return null
  if (writeFlagWithoutDiff && applyFlagWithoutDiff) return 'both'
  return writeFlagWithoutDiff ? 'write' : 'apply'
}

const idleFlagNotes = {
  both: 'the merge flagged a write and an apply although nothing would change in the file or on this device; both are skipped',
  write: 'the merge flagged a write although nothing would change in the file; the write is skipped',
  apply: 'the merge flagged an apply although nothing would change on this device; the apply is skipped',
}

/** How the sides of a merge differ, in a line. */
export const summariesOf = (differences: MergeReport['fileDiffs']) =>
  differences.map(({ summary }) => summary).join('; ') || null

function mergeLines(merge: MergeReport | null): string[] {
  if (!merge) return []
  if (merge.error) return [line('merge dry-run', `error: ${merge.error}`)]
  const idleFlags = idleFlagsOf(merge)
  return [
    line('merge dry-run', `would write: ${loudYes(merge.wouldWrite)} / would apply: ${loudYes(merge.wouldApply)}`),
    detail('merge flags', `write ${loudYes(merge.remoteChanged)} / apply ${loudYes(merge.localChanged)}`),
    detail('file differs', summariesOf(merge.fileDiffs)),
    detail('device differs', summariesOf(merge.deviceDiffs)),
    ...(idleFlags ? [detail('note', idleFlagNotes[idleFlags])] : []),
  ]
}

function vaultLines(vault: VaultSummary): string[] {
  if (!vault.hasConfig) return [detail('config', '(none saved on this device)')]
  const { host, credentialHalt } = vault
  const url = `${loudNo(vault.hasUrl)}${host ? ` (${host})` : ''}`
  const flags = `enabled ${loudNo(vault.enabled)} / url ${url} / token ${loudNo(vault.hasToken)}`
  return [
    detail('config', `${flags} / account id ${loudNo(vault.hasAccountId)}`),
    detail('cursor', `pull ${vault.highWaterMark ?? none} / push ack ${vault.pushAck ?? none}`),
    detail('rows', `${vault.dirtyCount} pending / ${vault.quarantineCount} quarantined`),
    ...(credentialHalt
      ? [detail('credential halt', `${credentialHalt.at ?? '?'} ${credentialHalt.message ?? ''}`.trimEnd())]
      : []),
  ]
}

function icloudLines(icloud: NonNullable<SyncDiagnostics['icloud']>): string[] {
  const { available, raw, error } = icloud.container
  const answer = available === null ? 'not probeable on this platform' : available ? 'AVAILABLE' : 'unavailable'
  return [
    line('container', answer),
    ...(raw ? [detail('raw', raw)] : []),
    ...(error ? [detail('error', error)] : []),
    line('snapshot file', icloud.snapshot.state),
    ...snapshotLines(icloud.snapshot),
    line('sync on device', icloud.syncEnabled ? 'on' : 'OFF'),
    line('icloud synced', icloud.lastSynced ?? 'never'),
  ]
}

function chosenFile({ configured, reachable, name }: LocationStatus): string {
  if (!configured) return 'not chosen'
  return `${reachable ? 'chosen' : 'chosen, unreachable'} (${name ?? none})`
}

function sweepText({ at, copies }: SweepRecord): string {
  const counts = new Map<string, number>()
  for (const { outcome } of copies) counts.set(outcome, (counts.get(outcome) ?? 0) + 1)
  return `${at} (${[...counts].map(([outcome, count]) => `${count} ${outcome}`).join(', ') || 'nothing to do'})`
}

function directAccessLines(folder: NonNullable<SyncDiagnostics['directAccess']>): string[] {
  const { status, name, native, roster, events, conflicts, lastSweep, snapshot } = folder
  return [
    line('direct access', snapshot ? `${status} (${name ?? none})` : 'not connected'),
    detail('sync on device', folder.enabled ? 'on' : 'OFF'),
    ...(folder.pickError ? [detail('last pick', `FAILED: ${folder.pickError}`)] : []),
    ...(native ? [detail('shell status', typeof native === 'string' ? native : JSON.stringify(native))] : []),
    ...(roster ? [detail('roster file', chosenFile(roster))] : []),
    ...(events ? [detail('events file', chosenFile(events))] : []),
    ...(conflicts ? [detail('conflict copies', conflicts.length)] : []),
    ...(conflicts ?? []).map(copy => `    ${copy.kind}: ${copy.name}`),
    ...(lastSweep ? [detail('last sweep', sweepText(lastSweep))] : []),
    ...(snapshot ? [detail('file', snapshot.state), ...moved(snapshotLines(snapshot))] : []),
    ...(snapshot?.state === 'present' ? [detail('encryption', snapshot.encrypted ? 'envelope' : 'plaintext')] : []),
    ...(snapshot
      ? [detail('encrypt switch', onOff(folder.encrypt)), detail('key', folder.keyReady ? 'ready' : 'needed')]
      : []),
    ...moved(mergeLines(folder.merge)),
  ]
}

export function formatSyncDiagnosticsReport(found: SyncDiagnostics): string {
  const { icloud, webdav, vault, local, directAccess } = found
  return [
    'Tolvane sync diagnostics',
    line('platform', found.platform),
    ...(icloud ? icloudLines(icloud) : []),
    line('webdav sync', webdav.configured ? `configured (${webdav.provider ?? 'unknown'})` : 'not configured'),
    detail('last synced', webdav.lastSynced ?? 'never'),
    line('diduviviva', vault.configured ? 'configured' : 'not configured'),
    detail('last synced', vault.lastSynced ?? 'never'),
    ...vaultLines(vault),
    line('local tasks', local.taskCount),
    line('local inbox', local.inboxCount),
    ...mergeLines(icloud?.merge ?? null),
    ...(directAccess ? ['', ...directAccessLines(directAccess)] : []),
  ].join('\n')
}
