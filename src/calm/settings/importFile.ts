import { type HushBackupFile, type ImportFile, parseHushBackup } from '../../accounts'

const maxBytes = 32 * 1024 * 1024

/** Fails with a message for the user. */
export async function readImportFile(file: File): Promise<ImportFile> {
  if (file.size > maxBytes) throw new Error('文件超过 32 MB。')
  return parseHushBackup(await file.text())
}

/** How many records of each kind a file brings. */
export function importCounts({ payload }: HushBackupFile) {
  const count = (text = '[]') => (JSON.parse(text) as unknown[]).length
  return {
    tasks: count(payload['dar-adarave-tasks']) + count(payload['dar-adarave-unscheduled']),
    habits: count(payload['dar-adarave-habits']),
    goals: count(payload['dar-adarave-goals']),
    projects: count(payload['dar-adarave-projects']),
  }
}
