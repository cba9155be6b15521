import { isMap } from '../lib/isMap'
import { backupMembers, hasForm } from './backupMembers'
import { parseMap } from './parseStored'

/** A checked document. Members that it lacks are absent or null. */
export interface Backup {
  /** In ms; NaN when it does not say. */
  madeAt: number
  data: Record<string, unknown>
}

/** Fails unless the value is a backup, and each of its members what it has to be. */
export function readBackup(value: unknown): Backup {
  const data = isMap(value) && value.version ? value.data : null
  const isSound = ([name, { form }]: [string, (typeof backupMembers)[string]]) => {
    const member = (data as Backup['data'])[name]
    return member == null || hasForm(member, form)
  }
  if (!isMap(data) || !Object.entries(backupMembers).every(isSound) || !isMap(data.deviceSettings ?? {})) {
    throw new Error('Invalid backup file format')
  }
  const { exportedAt, timestamp } = value as Record<string, unknown>
  return { data, madeAt: Date.parse(String(exportedAt ?? timestamp)) }
}

const recordLists = [
  'tasks',
  'unscheduledTasks',
  'recycleBin',
  'recurringTasks',
  'habits',
  'goals',
  'projects',
  'areas',
] as const

const holdsAny = (list: unknown) => Array.isArray(list) && list.length > 0

/** The records of a map that are not mere marks of a deletion. */
const livingIn = (text: unknown): unknown[] =>
  Object.values(parseMap(String(text))).filter(entry => !isMap(entry) || !(entry.deleted || entry.deletedAt))

/** Whether a document holds anything that somebody has planned or written. Habits that were counted are none. */
export function payloadHasData(document: unknown): boolean {
  const data = isMap(document) ? document.data : null
  if (!isMap(data)) return false
  const { routineDefinitions, eventNotes, ruzaRecords, deviceSettings } = data
  const settings = isMap(deviceSettings) ? deviceSettings : {}
  return (
    recordLists.some(name => holdsAny(data[name])) ||
    (isMap(routineDefinitions) && Object.values(routineDefinitions).some(holdsAny)) ||
    (isMap(eventNotes) && Object.keys(eventNotes).length > 0) ||
    (Array.isArray(ruzaRecords) && ruzaRecords.some(record => !record?.deleted)) ||
    ['dar-adarave-daily-notes', 'hush-journal-meta', 'hush-period-notes'].some(
      key => livingIn(settings[key]).length > 0,
    )
  )
}
