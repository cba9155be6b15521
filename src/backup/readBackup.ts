import { isMap } from '../lib/isMap'
import { dataKinds } from '../sync'
import { backupMembers, hasForm } from './backupMembers'
import { parseMap } from './parseStored'

type Data = Record<string, unknown>

/** A checked document. Members that it lacks are absent or null. */
export interface Backup {
  /** In ms; NaN when it does not say. */
  madeAt: number
  data: Data
}

interface ReadBackup extends Backup {
  /** How many records no screen could show. */
  leftOutCount: number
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

/** Without the lists of which nothing can be shown: the planner keeps its own. */
function withoutOddLists(data: Data): Omit<ReadBackup, 'madeAt'> {
  const sound = { ...data }
  let leftOutCount = 0
  for (const name of [...recordLists, 'ruzaRecords'] as const) {
    const list = data[name]
    if (!Array.isArray(list) || list.length === 0) continue
    const shownCount = dataKinds[name](list)?.length ?? 0
    leftOutCount += list.length - shownCount
    if (shownCount === 0) delete sound[name]
  }
  return { data: sound, leftOutCount }
}

/** Fails unless the value is a backup, each of its members what it has to be, and something in it to be shown. */
export function readBackup(value: unknown): ReadBackup {
  const data = isMap(value) && value.version ? value.data : null
  const isSound = ([name, { form }]: [string, (typeof backupMembers)[string]]) => {
    const member = (data as Data)[name]
    return member == null || hasForm(member, form)
  }
  const isBackup =
    isMap(data) &&
    // Files of other programs may name users, too.
    Object.keys(data).some(
      name => name === 'deviceSettings' || (name !== 'users' && Object.hasOwn(backupMembers, name)),
    ) &&
    Object.entries(backupMembers).every(isSound) &&
    isMap(data.deviceSettings ?? {})
  const sound = isBackup && withoutOddLists(data)
  if (!sound || (sound.leftOutCount > 0 && !payloadHasData(sound))) throw new Error('Invalid backup file format')
  const { exportedAt, timestamp } = value as Data
  return { ...sound, madeAt: Date.parse(String(exportedAt ?? timestamp)) }
}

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
