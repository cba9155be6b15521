import type { ParseKeys } from 'i18next'
import type { ReactNode } from 'react'
import { formatByteCount } from '../../lib/byteSize'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import type { MergeReport } from '../snapshot/dryRunMerge'
import { idleFlagsOf, summariesOf } from './report'
import type { SyncDiagnostics } from './runSyncDiagnostics'
import type { SnapshotFacts } from './snapshotFacts'
import type { VaultSummary } from './storedTransports'

interface RowProps {
  label: ParseKeys
  /** The fact is worth a look. */
  warns?: boolean
  children: ReactNode
}

function Row({ label, warns, children }: RowProps) {
  const { t } = useTranslation()
  return (
    <div className="grid grid-cols-[2fr_3fr] gap-4 py-1">
      <dt className="text-soft">{t(label)}</dt>
      <dd className={`font-mono wrap-anywhere ${warns ? 'text-gold' : ''}`}>{children || t('icloudDiag.none')}</dd>
    </div>
  )
}

const Rows = ({ children }: { children: ReactNode }) => <dl className="ruled text-sm">{children}</dl>

/** Writes a time in the language's form; what is no time stays as it is. */
function useTimeText() {
  const language = useLanguage()
  return (time: string | null) => {
    const date = new Date(time ?? '')
    const isTime = !Number.isNaN(date.getTime())
    return isTime ? formatDateForLocale(date, { dateStyle: 'medium', timeStyle: 'medium' }, language) : time
  }
}

function SnapshotRows({ snapshot }: { snapshot: SnapshotFacts }) {
  const { t } = useTranslation()
  const timeText = useTimeText()
  const { state, bytes, lastModified, taskCount, inboxCount, error } = snapshot
  const none = t('icloudDiag.none')
  return (
    <>
      <Row label="icloudDiag.snapshot">{t(`icloudDiag.state.${state}`)}</Row>
      {(state === 'present' || bytes > 0) && (
        <>
          <Row label="icloudDiag.size">{formatByteCount(bytes)}</Row>
          <Row label="icloudDiag.lastModified">{timeText(lastModified)}</Row>
          <Row label="icloudDiag.remoteCounts">
            {taskCount ?? none} / {inboxCount ?? none}
          </Row>
        </>
      )}
      {error && (
        <Row label="icloudDiag.snapshotError" warns>
          {error}
        </Row>
      )}
    </>
  )
}

const idleFlagNotes = {
  both: 'icloudDiag.bothFlagsWithoutDiff',
  write: 'icloudDiag.flagWithoutDiff',
  apply: 'icloudDiag.applyFlagWithoutDiff',
} as const

function MergeRows({ merge }: { merge: MergeReport | null }) {
  const { t } = useTranslation()
  if (!merge) return null
  if (merge.error) {
    return (
      <Row label="icloudDiag.mergeError" warns>
        {merge.error}
      </Row>
    )
  }
  const yesNo = (flag: boolean) => t(flag ? 'icloudDiag.yes' : 'icloudDiag.no')
  const idleFlags = idleFlagsOf(merge)
  return (
    <>
      <Row label="icloudDiag.wouldWrite" warns={merge.wouldWrite}>
        {yesNo(merge.wouldWrite)}
      </Row>
      <Row label="icloudDiag.wouldApply">{yesNo(merge.wouldApply)}</Row>
      <Row label="icloudDiag.mergeFlags">
        {yesNo(merge.remoteChanged)} / {yesNo(merge.localChanged)}
      </Row>
      <Row label="icloudDiag.fileDiffers">{summariesOf(merge.fileDiffs)}</Row>
      <Row label="icloudDiag.deviceDiffers">{summariesOf(merge.deviceDiffs)}</Row>
      {idleFlags && (
        <div className="py-1 text-gold">
          <dt className="sr-only">{t('icloudDiag.mergeFlags')}</dt>
          <dd>{t(idleFlagNotes[idleFlags])}</dd>
        </div>
      )}
    </>
  )
}

function IcloudRows({ icloud }: { icloud: NonNullable<SyncDiagnostics['icloud']> }) {
  const { t } = useTranslation()
  const timeText = useTimeText()
  const { container, snapshot, syncEnabled, lastSynced } = icloud
  const { available, error } = container
  return (
    <>
      <Row label="icloudDiag.container" warns={available === true}>
        {available === null
          ? t('icloudDiag.notProbeable')
          : t(available ? 'icloudDiag.available' : 'icloudDiag.unavailable')}
      </Row>
      {error && (
        <Row label="icloudDiag.containerError" warns>
          {error}
        </Row>
      )}
      <SnapshotRows snapshot={snapshot} />
      <Row label="icloudDiag.syncPref" warns={!syncEnabled}>
        {t(syncEnabled ? 'icloudDiag.on' : 'icloudDiag.off')}
      </Row>
      <Row label="icloudDiag.icloudSynced">{timeText(lastSynced) ?? t('icloudDiag.never')}</Row>
    </>
  )
}

function VaultRows({ vault }: { vault: VaultSummary }) {
  const { t } = useTranslation()
  const { credentialHalt, highWaterMark, pushAck, dirtyCount, quarantineCount } = vault
  const flags = [vault.enabled, vault.hasUrl, vault.hasToken, vault.hasAccountId]
  const none = t('icloudDiag.none')
  return (
    <>
      <Row label="icloudDiag.vaultConfig" warns={!vault.configured}>
        {flags.map(flag => t(flag ? 'icloudDiag.yes' : 'icloudDiag.no')).join(' / ')}
      </Row>
      <Row label="icloudDiag.vaultCursor">
        {highWaterMark ?? none} / {pushAck ?? none}
      </Row>
      <Row label="icloudDiag.vaultRows" warns={quarantineCount > 0}>
        {dirtyCount} / {quarantineCount}
      </Row>
      {credentialHalt && (
        <Row label="icloudDiag.vaultHalt" warns>
          {credentialHalt.at ?? '?'} {credentialHalt.message}
        </Row>
      )}
    </>
  )
}

function DirectAccessRows({ folder }: { folder: NonNullable<SyncDiagnostics['directAccess']> }) {
  const { t } = useTranslation()
  const timeText = useTimeText()
  const { name, status, enabled, encrypt, keyReady, snapshot, merge, conflicts, lastSweep } = folder
  const countSwept = (...outcomes: string[]) =>
    lastSweep?.copies.filter(({ outcome }) => outcomes.includes(outcome)).length ?? 0
  const [merged, removed] = [countSwept('merged'), countSwept('removed')]
  const onOff = (isOn: boolean) => t(isOn ? 'icloudDiag.on' : 'icloudDiag.off')
  return (
    <>
      <Row label="icloudDiag.folder">{name}</Row>
      <Row label="icloudDiag.folderStatus" warns={status === 'unreachable'}>
        {t(`icloudDiag.folderState.${status}`)}
      </Row>
      <Row label="icloudDiag.syncPref" warns={!enabled}>
        {onOff(enabled)}
      </Row>
      {snapshot && (
        <>
          <SnapshotRows snapshot={snapshot} />
          {snapshot.state === 'present' && (
            <Row label="icloudDiag.encryption">
              {t(snapshot.encrypted ? 'icloudDiag.envelope' : 'icloudDiag.plaintext')}
            </Row>
          )}
          <Row label="icloudDiag.encryptSwitch">{onOff(encrypt)}</Row>
          <Row label="icloudDiag.key" warns={!keyReady && (encrypt || snapshot.encrypted)}>
            {t(keyReady ? 'icloudDiag.keyReady' : 'icloudDiag.keyNeeded')}
          </Row>
        </>
      )}
      <MergeRows merge={merge} />
      {conflicts && (
        <Row label="icloudDiag.conflictCopies" warns={conflicts.length > 0}>
          {conflicts.length > 0 && [
            conflicts.length,
            ...conflicts.map(({ rel }) => (
              <span key={rel} className="block">
                {rel}
              </span>
            )),
          ]}
        </Row>
      )}
      {conflicts && lastSweep && (
        <Row label="icloudDiag.lastSweep">
          {timeText(lastSweep.at)} ·{' '}
          {t('icloudDiag.sweepCounts', { merged, removed, left: lastSweep.copies.length - merged - removed })}
        </Row>
      )}
    </>
  )
}

const knownPlatforms = ['ios', 'android', 'macos', 'windows', 'linux', 'web'] as const

/** What a check has found, in the planner's language. */
export function DiagnosticsTable({ found }: { found: SyncDiagnostics }) {
  const { t } = useTranslation()
  const timeText = useTimeText()
  const { icloud, webdav, vault, local, directAccess } = found
  const platform = knownPlatforms.find(name => name === found.platform)
  return (
    <>
      <Rows>
        <Row label="icloudDiag.platform">{platform ? t(`icloudDiag.platformName.${platform}`) : found.platform}</Row>
        {icloud && <IcloudRows icloud={icloud} />}
        <Row label="icloudDiag.webdav">
          {webdav.configured
            ? `${t('icloudDiag.configured')} (${webdav.provider ?? '?'})`
            : t('icloudDiag.notConfigured')}
        </Row>
        <Row label="icloudDiag.webdavSynced">{timeText(webdav.lastSynced) ?? t('icloudDiag.never')}</Row>
        <Row label="icloudDiag.vault">{t(vault.configured ? 'icloudDiag.configured' : 'icloudDiag.notConfigured')}</Row>
        <Row label="icloudDiag.vaultSynced">{timeText(vault.lastSynced) ?? t('icloudDiag.never')}</Row>
        {vault.hasConfig && <VaultRows vault={vault} />}
        <Row label="icloudDiag.localCounts">
          {local.taskCount} / {local.inboxCount}
        </Row>
        <MergeRows merge={icloud?.merge ?? null} />
      </Rows>
      {directAccess && (
        <section className="grid gap-1">
          <p className="font-semibold">{t('icloudDiag.directAccessTitle')}</p>
          <Rows>
            <DirectAccessRows folder={directAccess} />
          </Rows>
        </section>
      )}
    </>
  )
}
