import type { BackupFrequency } from './schedule'

/** Where automatic backups go, and how often. */
export interface AutoBackupConfig {
  local: { enabled: boolean; frequency: BackupFrequency }
  remote: {
    enabled: boolean
    frequency: BackupFrequency
    provider: 'nextcloud' | 'webdav'
    nextcloudUrl?: string
    webdavUrl?: string
    username?: string
    /** Sealed (`platform/secrets.ts`). */
    appPassword?: string
  }
  folder: { enabled: boolean; snapshotFrequency: BackupFrequency }
}

export const autoBackupDefaults: AutoBackupConfig = {
  local: { enabled: false, frequency: 'daily' },
  remote: { enabled: false, frequency: 'daily', provider: 'nextcloud' },
  folder: { enabled: false, snapshotFrequency: 'daily' },
}

/** Of an earlier version, parts may be missing. */
export const completeBackupConfig = (stored: Partial<AutoBackupConfig>): AutoBackupConfig => ({
  local: { ...autoBackupDefaults.local, ...stored.local },
  remote: { ...autoBackupDefaults.remote, ...stored.remote },
  folder: { ...autoBackupDefaults.folder, ...stored.folder },
})

export const addressFields = { nextcloud: 'nextcloudUrl', webdav: 'webdavUrl' } as const

/** Whether the user has said all that a server asks for. Of a later version, there may be other kinds of servers. */
export function isServerNamed(remote: AutoBackupConfig['remote']): boolean {
  const address = addressFields[remote.provider]
  return Boolean(address && remote[address] && remote.username && remote.appPassword)
}

export const autoBackupConfigKey = 'dar-adarave-auto-backup-config'

/** Where a backup is made at a moment of its own. The folder's follows each change. */
export const backupPlaces = ['local', 'remote'] as const
export type BackupPlace = (typeof backupPlaces)[number]

export const lastBackupKeys: Record<BackupPlace, string> = {
  local: 'dar-adarave-auto-backup-local-last',
  remote: 'dar-adarave-auto-backup-remote-last',
}

/** Of windows that would make the same backup, one does. */
export const backupLock = (place: BackupPlace) => `tolvane-${place}-backup`
