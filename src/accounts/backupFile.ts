import { isMap } from '../lib/isMap'
import { isRecordList, type SyncedKey, type SyncedPayload, validateSyncedPayload } from './syncedKeys'

// The file in which a planner is kept, or handed to somebody else: the stored texts, byte for byte.

const format = 'hush-planner-backup'
const maxLength = 8 * 1024 * 1024

export interface HushBackupFile {
  format: typeof format
  version: 1
  /** "share" holds plans that others may import: no diary, no profile, nothing of other programs. */
  kind: 'backup' | 'share'
  exportedAt: string
  payload: SyncedPayload
}

const taskLists: readonly SyncedKey[] = ['dar-adarave-tasks', 'dar-adarave-unscheduled']
const sharedKeys: readonly SyncedKey[] = [
  ...taskLists,
  'dar-adarave-recurring-tasks',
  'dar-adarave-habits',
  'dar-adarave-goals',
  'dar-adarave-projects',
  'dar-adarave-areas',
  'hush-plan-meta',
]
const privateField = /^(obsidian|todoist|assignedUser|ownerSync|ical|calendar|_)/i

function sharedTasks(text: string): string {
  const tasks: Record<string, unknown>[] = JSON.parse(text)
  const shared = tasks
    .filter(task => !task.imported && !task.isExample)
    .map(task => Object.fromEntries(Object.entries(task).filter(([field]) => !privateField.test(field))))
  return JSON.stringify(shared)
}

function sharedPart(payload: SyncedPayload): SyncedPayload {
  const shared: SyncedPayload = {}
  for (const key of sharedKeys) {
    const text = payload[key]
    if (text !== undefined) shared[key] = taskLists.includes(key) ? sharedTasks(text) : text
  }
  return shared
}

export function buildHushBackup(
  payload: SyncedPayload,
  now: Date,
  kind: HushBackupFile['kind'] = 'backup',
): HushBackupFile {
  return {
    format,
    version: 1,
    kind,
    exportedAt: now.toISOString(),
    payload: kind === 'share' ? sharedPart(payload) : payload,
  }
}

const names = ['title', 'name', 'label']

/** Whether screens can show the record: a title that is an object would stop the planner at every start. */
function isShowable(record: unknown): boolean {
  if (!isMap(record)) return false
  return (
    names.some(field => typeof record[field] === 'string') &&
    [...names, 'notes'].every(field => record[field] == null || typeof record[field] === 'string') &&
    (record.subtasks === undefined || Array.isArray(record.subtasks))
  )
}

function withShowableRecords(payload: SyncedPayload): SyncedPayload {
  const texts = (Object.entries(payload) as [SyncedKey, string][]).map(([key, text]) => {
    if (!isRecordList(key)) return [key, text]
    const records: unknown[] = JSON.parse(text)
    const showable = records.filter(isShowable)
    return [key, showable.length === records.length ? text : JSON.stringify(showable)]
  })
  return Object.fromEntries(texts)
}

/** Reads a file that the user has chosen. Fails with a message for them. */
export function parseHushBackup(text: string): HushBackupFile {
  if (text.length > maxLength) throw new Error('备份超过 8 MB，请先拆分文件。')
  let file: unknown
  try {
    file = JSON.parse(text)
  } catch {
    throw new Error('这不是有效的 JSON 备份。')
  }
  if (!isMap(file) || file.format !== format || file.version !== 1) {
    throw new Error('请选择 HUSH Duzaruz 导出的备份。')
  }
  const payload = withShowableRecords(validateSyncedPayload(file.payload))
  if (Object.keys(payload).length === 0) throw new Error('备份没有可导入的数据。')
  return { ...(file as unknown as HushBackupFile), payload }
}
