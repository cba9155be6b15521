import type { Contexts } from '../core'
import { backupPlaces, isServerNamed } from './backupConfig'

/** The sign of automatic backups in menus: red while the last attempt has failed, amber while a server lacks something. */
export function backupMark({ autoBackupConfig, autoBackupStatus }: Contexts['sync']) {
  const places = backupPlaces.filter(place => autoBackupConfig[place].enabled)
  if (places.length === 0) return null
  if (places.some(place => autoBackupStatus[place].error)) return { color: 'red' } as const
  const { remote } = autoBackupConfig
  return { color: remote.enabled && !isServerNamed(remote) ? 'amber' : 'green' } as const
}
