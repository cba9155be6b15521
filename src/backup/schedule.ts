// When an automatic backup is due, and how many stay. The same holds for all places where backups lie.

export const backupFrequencies = ['hourly', 'daily', 'weekly'] as const
export type BackupFrequency = (typeof backupFrequencies)[number]

/** Seconds from one backup to the next. */
const backupInterval: Record<BackupFrequency, number> = { hourly: 3600, daily: 86_400, weekly: 604_800 }

/** How many are kept. */
export const backupRetention: Record<BackupFrequency, number> = { hourly: 24, daily: 30, weekly: 12 }

/** A last run that is unreadable, or lies in the future after the clock was set back, counts as none. */
export function isDue(lastRun: string | null, frequency: BackupFrequency, now: Date): boolean {
  const seconds = (now.getTime() - Date.parse(lastRun ?? '')) / 1000
  // Of a later version, the frequency may be one that nobody knows here.
  return frequency in backupInterval && !(seconds >= 0 && seconds < backupInterval[frequency])
}
