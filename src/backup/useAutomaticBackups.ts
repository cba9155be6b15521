/*
 * Looks for due backups once a minute while the planner is loaded and one of the two places is
 * switched on. The module that runs them is imported at the first look and gets `parts`: through
 * it a run reads the settings and reports back into the shared status of its place. Backups made
 * in other windows reach that status through the local store. Beside this, an app password that
 * lies open in the settings is sealed.
 */
import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../core'
import { observeOtherWindows, readText } from '../platform/localStore'
import { isSealed, seal } from '../platform/secrets'
import { isTrayWindow } from '../platform/trayWindow'
import { type AutoBackupConfig, type BackupPlace, backupPlaces, lastBackupKeys } from './backupConfig'
import type { BackupState } from './backupRuns'
import { reasonOf } from './reasonOf'
import type { BackupFrequency } from './schedule'

const lookMs = 60_000

export interface AutomaticBackupsInput {
  t: TFunction
  dataLoaded: boolean
  autoBackupConfig: AutoBackupConfig
  setAutoBackupConfig: SharedSetter<AutoBackupConfig>
}

/**
 * A missing text is parsed as '', which gives NaN just as a broken date does, so both read as no
 * backup yet.
 */
function readLastBackup(place: BackupPlace): string | null {
  const time = readText(lastBackupKeys[place])
  return Number.isNaN(Date.parse(time ?? '')) ? null : time
}

/** Makes the backups on this device and on a server, when they are due. */
export function useAutomaticBackups(input: AutomaticBackupsInput) {
  const { dataLoaded, autoBackupConfig, setAutoBackupConfig } = input
  const [autoBackupStatus, setAutoBackupStatus] = useSharedState<Record<BackupPlace, BackupState>>(() => {
    const stateOf = (place: BackupPlace): BackupState => ({
      lastBackup: readLastBackup(place),
      status: 'idle',
      error: null,
    })
    return { local: stateOf('local'), remote: stateOf('remote') }
  })
  const parts = useCommands({
    config: () => input.autoBackupConfig,
    reasonOf: (error: unknown) => reasonOf(error, input.t),
    show: (place: BackupPlace, change: Partial<BackupState>) =>
      setAutoBackupStatus(known => ({ ...known, [place]: { ...known[place], ...change } })),
  })
  // The state holds one function for as long as the component lives. `runs` is set after the
  // import with no wait in between, so two early calls still share one instance.
  const [fetchRuns] = useState(() => {
    let runs: ReturnType<typeof import('./pageRuns').openBackupRuns> | undefined
    return async () => {
      const { openBackupRuns } = await import('./pageRuns')
      runs ??= openBackupRuns(parts)
      return runs
    }
  })

  const { local, remote } = autoBackupConfig
  const isOn = dataLoaded && !isTrayWindow() && (local.enabled || remote.enabled)
  // A changed setting counts at once.
  useEffect(() => {
    if (!isOn) return
    const look = () => fetchRuns().then(runs => runs.runDue(), console.error)
    look()
    const timer = setInterval(look, lookMs)
    return () => clearInterval(timer)
  }, [isOn, local.enabled, local.frequency, remote.enabled, remote.frequency, fetchRuns])

  useEffect(
    () =>
      observeOtherWindows(({ key }) => {
        const place = backupPlaces.find(place => lastBackupKeys[place] === key)
        if (place) parts.show(place, { lastBackup: readLastBackup(place), error: null })
      }),
    [parts],
  )

  // One that comes from an older backup lies open.
  const { appPassword } = remote
  // Sealing changes `appPassword`, so the effect runs once more and stops at `isSealed`. If the
  // password was changed while the sealing went on, the comparison fails and the newer one stays.
  useEffect(() => {
    if (!appPassword || isSealed(appPassword)) return
    seal(appPassword).then(sealed =>
      setAutoBackupConfig(known =>
        known.remote.appPassword === appPassword
          ? { ...known, remote: { ...known.remote, appPassword: sealed } }
          : known,
      ),
    )
  }, [appPassword, setAutoBackupConfig])

  const commands = useCommands({
    // A failure ends up in the status of the remote place, so the caller's promise resolves either
    // way.
    async performRemoteBackup(frequency: BackupFrequency) {
      try {
        await (await fetchRuns()).run('remote', frequency)
      } catch (error) {
        parts.show('remote', { status: 'error', error: parts.reasonOf(error) })
      }
    },
  })
  return { autoBackupConfig, setAutoBackupConfig, autoBackupStatus, ...commands }
}
