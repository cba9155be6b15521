/*
 * Sets up the copy kept in a folder and shows how it is doing. FolderState joins two sources: the
 * configuration, with the switch and the snapshot frequency, and folderBackup.state, with the
 * folder's name, its permission and the last write. It shows the question about a backup found in
 * the chosen folder first, else the folder chooser, else the connected view. A folder without a
 * backup is switched on at once; one that holds a backup waits for the user's decision.
 */
import { type ReactNode, useState } from 'react'
import { useSyncContext, useWatched } from '../core'
import { Button } from '../ui/Button'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import type { AutoBackupConfig } from './backupConfig'
import { FrequencyField } from './FrequencyField'
import { useBackupTime } from './useBackupTime'
import { useRestoreQuestion } from './useRestoreQuestion'

/**
 * The first part of the focus selector matches the Question boxes through their tabIndex of -1, so
 * the two have to change together.
 */
export function FolderBackupSettings() {
  const { t } = useTranslation()
  return (
    <>
      <p className="text-sm text-soft">{t('backup.folderBackupDescription')}</p>
      <div {...useKeptFocus<HTMLDivElement>('[tabindex="-1"], select, button')}>
        <FolderState />
      </div>
    </>
  )
}

/** Where the copy in the folder stands, and what it waits for. */
function FolderState() {
  const { t } = useTranslation()
  const formatTime = useBackupTime()
  const { folderBackup, autoBackupConfig, setAutoBackupConfig, restoreFromBackupFolder } = useSyncContext()
  const { folderName, permission, status, lastWritten } = useWatched(folderBackup.state)
  // Null means that there is nothing to ask. A found backup whose savedAt is null still counts as
  // found; only its time is missing from the text.
  const [found, setFound] = useState<{ savedAt: string | null } | null>(null)
  const { askToRestore, question } = useRestoreQuestion()
  const { enabled, snapshotFrequency } = autoBackupConfig.folder

  // Changes only the named folder settings: { enabled: true } leaves the snapshot frequency, and
  // the local and remote parts, as they are.
  const change = (folder: Partial<AutoBackupConfig['folder']>) =>
    setAutoBackupConfig(config => ({ ...config, folder: { ...config.folder, ...folder } }))

  async function connect() {
    const answer = await folderBackup.connect()
    // Without a connected folder, everything stays as it was, including a question already shown.
    if (!answer.ok) return
    setFound(answer.existing)
    if (!answer.existing) change({ enabled: true })
  }

  // Also the "cancel" of the question about a found backup: the folder is let go again and the
  // copy is left switched off.
  async function disconnect() {
    setFound(null)
    await folderBackup.disconnect()
    change({ enabled: false })
  }

  // Overwriting is armed before the copy is switched on, so that the user's consent is already in
  // place when it begins.
  function replace() {
    folderBackup.armOverwrite()
    change({ enabled: true })
    setFound(null)
  }

  // Used both for a found backup and in the guarded state. The question goes with the button, so
  // its dialog can appear wherever the button stands.
  const restoreButton = (
    <>
      <Button onClick={() => askToRestore(t('backup.restoreBackup'), restoreFromBackupFolder)}>
        {t('backup.restoreBackup')}
      </Button>
      {question}
    </>
  )
  const failure = status === 'error' && (
    <p role="status" className="text-red">
      {t('backup.lastWriteFailed')}
    </p>
  )

  if (found) {
    // The space belongs to the bracket: without a time both vanish, and the sentence is left
    // without a gap.
    const savedAt = found.savedAt ? ` (${formatTime(found.savedAt)})` : ''
    return (
      <Question text={t('backup.folderContainsBackup', { savedAt })}>
        {restoreButton}
        <Button onClick={replace}>{t('backup.replaceWithCurrentData')}</Button>
        <Button look="text" onClick={disconnect}>
          {t('common.cancel')}
        </Button>
      </Question>
    )
  }
  // Switched on but without a folder name, the hint to reconnect is added; switched off, the
  // chooser stands alone, save for a failed write.
  if (!enabled || folderName === null) {
    return (
      <div className="grid grid-cols-1 justify-items-start gap-3">
        {enabled && <p>{t('backup.folderReconnectHint')}</p>}
        {failure}
        <Button onClick={connect}>{t('backup.chooseFolder')}</Button>
      </div>
    )
  }
  // From here on the folder has a name. A missing permission, the guarded pause and a failed write
  // are tested separately, so more than one can show at once.
  return (
    <div className="grid grid-cols-1 gap-3">
      <div>
        <p className="wrap-anywhere">{t('backup.backingUpTo', { name: folderName })}</p>
        {lastWritten && <p className="text-sm text-soft">{t('backup.lastSaved', { time: formatTime(lastWritten) })}</p>}
      </div>
      {permission !== 'granted' && (
        <Question text={t('backup.permissionRequired')}>
          <Button onClick={folderBackup.reconnect}>{t('backup.reconnect')}</Button>
        </Question>
      )}
      {status === 'guarded' && <Question text={t('backup.pausedEmpty')}>{restoreButton}</Question>}
      {failure}
      <div>
        <FrequencyField
          label={t('backup.snapshotFrequency')}
          value={snapshotFrequency}
          onChange={frequency => change({ snapshotFrequency: frequency })}
        />
        <p className="mt-1 text-sm text-soft">{t('backup.snapshotDescription')}</p>
      </div>
      <Button className="justify-self-start" onClick={disconnect}>
        {t('common.disconnect')}
      </Button>
    </div>
  )
}

/** What the backup can't go on without. */
const Question = ({ text, children }: { text: string; children: ReactNode }) => (
  <div role="status" tabIndex={-1} className="grid grid-cols-1 gap-3 rounded-md bg-well p-4">
    <p>{text}</p>
    <div className="flex flex-wrap gap-3">{children}</div>
  </div>
)
