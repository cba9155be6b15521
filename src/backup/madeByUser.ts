// What people write and plan, as opposed to the settings of a device, by stored key. From it follows how a record that a
// restore brings back is told from what has been deleted since.

interface MadeByUser {
  /** What stands under the key: records in a list, in a map, in a map of lists, or one record. */
  form: 'list' | 'map' | 'buckets' | 'record' | 'plain'
  /** The field in which a record notes its last change. */
  stamp: string
  /** The map of ids that were deleted. */
  deletedIds?: string
}

const plain: MadeByUser = { form: 'plain', stamp: '' }
const made = (form: MadeByUser['form'], stamp: 'lastModified' | 'updatedAt', deleted?: string): MadeByUser => ({
  form,
  stamp,
  deletedIds: deleted && `dar-adarave-deleted-${deleted}-ids`,
})

const stampedRecords: Record<string, MadeByUser> = {
  'dar-adarave-tasks': made('list', 'lastModified', 'task'),
  'dar-adarave-unscheduled': made('list', 'lastModified', 'task'),
  'dar-adarave-recycle-bin': made('list', 'lastModified', 'task'),
  'dar-adarave-recurring-tasks': made('list', 'lastModified', 'task'),
  'dar-adarave-daily-notes': made('map', 'lastModified'),
  'dar-adarave-event-notes': made('map', 'updatedAt'),
  'dar-adarave-day-windows': made('map', 'lastModified'),
  'dar-adarave-routine-definitions': made('buckets', 'lastModified', 'routine-chip'),
  'dar-adarave-today-routines': made('list', 'lastModified', 'routine-chip'),
  'dar-adarave-habits': made('list', 'lastModified', 'habit'),
  'dar-adarave-gtd-frames': made('list', 'lastModified', 'frame'),
  'dar-adarave-bucket-config': made('record', 'updatedAt'),
  'dar-adarave-goals': made('list', 'updatedAt', 'goal'),
  'dar-adarave-projects': made('list', 'updatedAt', 'project'),
  'dar-adarave-areas': made('list', 'updatedAt', 'area'),
  'hush-profile': made('record', 'updatedAt'),
  'hush-journal-meta': made('map', 'updatedAt'),
  'hush-plan-meta': made('map', 'updatedAt'),
  'hush-period-notes': made('map', 'updatedAt'),
  'hush-focus-records': made('map', 'updatedAt'),
}

export const deletionKeys = [
  ...new Set(Object.values(stampedRecords).flatMap(({ deletedIds }) => deletedIds ?? [])),
  'dar-adarave-deleted-obsidian-keys',
  'dar-adarave-retired-task-ids',
]

/** Their entries may stand under a day and the user whose they are. */
export const keyedByUser = ['dar-adarave-daily-notes', 'dar-adarave-day-windows', 'hush-journal-meta']

/** By which name an entry tells whose it is; empty where its record does. */
export const userNameOf = (key: string, id: string) => (keyedByUser.includes(key) && !id.startsWith('entry:') ? id : '')

/** The keys whose texts belong to one date. */
export const routineDayKeys = [
  'dar-adarave-routines-date',
  'dar-adarave-today-routines',
  'dar-adarave-removed-today-routine-ids',
  'dar-adarave-routine-completions',
  'dar-adarave-routine-completion-timestamps',
]

const plainKeys = [
  ...deletionKeys,
  ...routineDayKeys,
  'dar-adarave-unscheduled-order-ts',
  'dar-adarave-task-completed-uids',
  'dar-adarave-task-completed-uid-timestamps',
  'dar-adarave-daily-note-template',
  'dar-adarave-native-time-overrides',
  'dar-adarave-habit-logs',
  'dar-adarave-habit-log-timestamps',
  'dar-adarave-focus-log',
  'dar-adarave-odd-records',
  'hush-focus-base',
]

export const madeByUser: Record<string, MadeByUser> = {
  ...Object.fromEntries(plainKeys.map(key => [key, plain])),
  ...stampedRecords,
}

export const isMadeByUser = (key: string) => Object.hasOwn(madeByUser, key)
