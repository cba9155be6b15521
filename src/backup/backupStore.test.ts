import 'fake-indexeddb/auto'
import { expect, it } from 'vitest'
import { autoBackupStore } from './backupStore'

const at = (day: number) => new Date(Date.UTC(2026, 2, day, 8))

it('lists backups with the newest first, and keeps so many of each frequency', async () => {
  for (const day of [2, 3, 1]) await autoBackupStore.saveBackup('daily', { day }, at(day))
  await autoBackupStore.saveBackup('hourly', { day: 1 }, at(1))
  expect(await autoBackupStore.pruneBackups('daily', 3)).toBe(0)
  expect(await autoBackupStore.pruneBackups('daily', 2)).toBe(1)
  expect(await autoBackupStore.listBackups()).toEqual([
    { id: 'auto-daily-2026-03-03T08:00:00.000Z', timestamp: '2026-03-03T08:00:00.000Z', frequency: 'daily' },
    { id: 'auto-daily-2026-03-02T08:00:00.000Z', timestamp: '2026-03-02T08:00:00.000Z', frequency: 'daily' },
    { id: 'auto-hourly-2026-03-01T08:00:00.000Z', timestamp: '2026-03-01T08:00:00.000Z', frequency: 'hourly' },
  ])
  expect(await autoBackupStore.getBackup('auto-daily-2026-03-02T08:00:00.000Z')).toEqual({ day: 2 })
  await autoBackupStore.deleteBackup('auto-daily-2026-03-02T08:00:00.000Z')
  expect(await autoBackupStore.getBackup('auto-daily-2026-03-02T08:00:00.000Z')).toBeUndefined()
  await autoBackupStore.deleteAllBackups()
  expect(await autoBackupStore.listBackups()).toEqual([])
})
