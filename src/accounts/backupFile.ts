import { momentsKey } from '../lib/eventFields'
import { isMap } from '../lib/isMap'
import { mendPayload } from './mendPayload'
import { isRecordList, type SyncedKey, type SyncedPayload, validateSyncedPayload } from './syncedKeys'

// The file in which a planner is kept, or handed to somebody else: the stored texts, byte for byte.

const format = 'hush-planner-backup'
const maxLength = 32 * 1024 * 1024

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

/** Whether the user sees a record, where several share the planner. */
type IsSeen = (record: { assignedUserSyncIds?: string[]; ownerSyncId?: string }) => boolean

const peopleField = /^(assignedUser|ownerSync)/i

/** Without what only others see. To whom the rest belongs is left out: elsewhere, nobody would be that person. */
function withoutPeople(text: string, isSeen: IsSeen): string {
  if (!/"(assignedUser|ownerSync)/i.test(text)) return text
  const seen = JSON.parse(text).filter(isSeen)
  return JSON.stringify(seen, (name, value) => (peopleField.test(name) ? undefined : value))
}

function sharedPart(payload: SyncedPayload, isSeen: IsSeen): SyncedPayload {
  const shared: SyncedPayload = {}
  for (const key of sharedKeys) {
    const stored = payload[key]
    if (stored === undefined) continue
    const text = isRecordList(key) ? withoutPeople(stored, isSeen) : stored
    shared[key] = taskLists.includes(key) ? sharedTasks(text) : text
  }
  return shared
}

/** Somebody may send plans back: what their file had to leave out of a record stays as it is here. */
export function withPrivateFields(shared: SyncedPayload, own: SyncedPayload): SyncedPayload {
  const texts = (Object.entries(shared) as [SyncedKey, string][]).map(([key, text]) => {
    if (!isRecordList(key)) return [key, text]
    const isOfTasks = taskLists.includes(key)
    // The moments of events belong to the values here, not to those of the file.
    const isLeftOut = (name: string) => name !== momentsKey && (isOfTasks ? privateField : peopleField).test(name)
    const present: Record<string, unknown>[] = (isOfTasks ? taskLists : [key]).flatMap(list =>
      JSON.parse(own[list] ?? '[]'),
    )
    const kept = new Map(
      present.map(record => [
        String(record.id),
        Object.fromEntries(Object.entries(record).filter(([name]) => isLeftOut(name))),
      ]),
    )
    const records: Record<string, unknown>[] = JSON.parse(text)
    return [key, JSON.stringify(records.map(record => ({ ...record, ...kept.get(String(record.id)) })))]
  })
  return Object.fromEntries(texts)
}

export function buildHushBackup(
  payload: SyncedPayload,
  now: Date,
  kind: HushBackupFile['kind'] = 'backup',
  isSeen: IsSeen = () => true,
): HushBackupFile {
  return {
    format,
    version: 1,
    kind,
    exportedAt: now.toISOString(),
    payload: kind === 'share' ? sharedPart(payload, isSeen) : payload,
  }
}

/** A file that may be merged into the planner. */
export interface ImportFile extends HushBackupFile {
  /** How many of its records nothing can show: they stay out, and in the file. */
  leftOutCount: number
}

function mendedPart(payload: SyncedPayload) {
  try {
    return mendPayload(payload)
  } catch {
    throw new Error('备份中有无法读取的记录。')
  }
}

/** Reads a file that the user has chosen. Fails with a message for them. */
export function parseHushBackup(text: string): ImportFile {
  if (text.length > maxLength) throw new Error('备份超过 32 MB，请先拆分文件。')
  let file: unknown
  try {
    file = JSON.parse(text)
  } catch {
    throw new Error('这不是有效的 JSON 备份。')
  }
  if (!isMap(file) || file.format !== format || file.version !== 1) {
    throw new Error('请选择 HUSH Duzaruz 导出的备份。')
  }
  const { payload, leftOut } = mendedPart(validateSyncedPayload(file.payload))
  if (Object.keys(payload).length === 0) throw new Error('备份没有可导入的数据。')
  return { ...(file as unknown as HushBackupFile), payload, leftOutCount: leftOut.length }
}
