/*
 * Makes stored planner data that is nearly sound and can be had again by its seed. The sound
 * records and map entries are templates: `odd` copies one and spoils a few fields, `oddPayload`
 * does so for each stored key, and `oddPlanner` joins the texts of several seeds. One chance goes
 * through a whole payload, so a new field, list or draw changes what the same seed gives from
 * there on.
 */
import { type Chance, seededChance, times } from '../bench/chance'

// What a file from elsewhere may hold: records of all kinds in which some fields are missing, of another kind, huge or
// nested deeply. Each is sound but for a few fields, so that it gets past the first look.

const today = '2026-03-11'
/**
 * Sixty rounds, each of which wraps the last in an object and an array: 120 levels above 'bottom'.
 */
const deep = times(60, () => 0).reduce<unknown>(inner => ({ inner: [inner] }), 'bottom')

/**
 * These go through JSON, which can't hold undefined; a missing field comes from `odd` instead.
 * `__proto__: null` sets the prototype and isn't written, but `constructor` and `toString` are:
 * read back, they are numbers where an object usually has functions.
 */
const oddValues: unknown[] = [
  ...[0, 9, -1, 1e300, 20260311, true, false, null, '', ' ', 'soon', '2026-02-31', '99:99', '-5:x', '\u202e\ud800'],
  ...['x'.repeat(1000), [], [null], [[]], ['monday', 5], {}, { text: 5 }, { id: {} }, deep, { [today]: 5 }],
  ...[
    { [today]: { startTime: 9, title: {}, text: [], deletedAt: 4 } },
    { __proto__: null, constructor: 1, toString: 2 },
  ],
]

const common = {
  duration: 45,
  color: 'bg-green-500',
  isAllDay: false,
  notes: 'Some notes',
  subtasks: [{ id: 's', title: 'A step', completed: true }],
  projectId: 'projects 0',
  assignedUserSyncIds: ['u'],
  energy: 'effort',
  lastModified: `${today}T08:00:00.000Z`,
}
const taskFields = {
  ...common,
  completed: false,
  completedAt: `${today}T09:00:00+01:00`,
  priority: 2,
  deadline: today,
  projectOrder: 10,
  originalPlan: { date: today, startTime: '08:00' },
  deferrals: 2,
  planTrail: [{ at: 1, date: today, startTime: '08:00' }],
  starredDate: today,
  imported: false,
  location: 'Here',
  archived: false,
}
const planFields = { description: 'Why', status: 'active', color: 'bg-blue-500', targetDate: today, createdAt: today }

/** By stored key: the fields of a sound record. */
const lists = {
  'dar-adarave-tasks': { title: 'Task', ...taskFields, date: today, startTime: '10:00' },
  'dar-adarave-unscheduled': { title: 'Inbox task', ...taskFields },
  'dar-adarave-recycle-bin': { title: 'Old task', ...taskFields, deletedAt: `${today}T08:00:00.000Z` },
  'dar-adarave-recurring-tasks': {
    title: 'Series',
    ...common,
    startTime: '12:00',
    recurrence: {
      type: 'weekly',
      startDate: '2026-01-01',
      daysOfWeek: [1, 3],
      maxOccurrences: 90,
      endDate: '2026-12-01',
    },
    completedDates: [today],
    completedDatesTimestamps: { [today]: `${today}T08:00:00.000Z` },
    exceptions: { [today]: { title: 'Once', startTime: '13:00' } },
  },
  'dar-adarave-habits': {
    name: 'Habit',
    icon: 'Flame',
    color: 'red',
    type: 'doMore',
    target: 3,
    unit: 'cups',
    scheduledDays: [1, 2, 3],
    createdAt: '2026-01-01T08:00:00.000Z',
  },
  'dar-adarave-gtd-frames': {
    label: 'Frame',
    days: [1, 2, 3],
    start: '09:00',
    end: '11:00',
    color: 'bg-green-200',
    enabled: true,
    tagAffinity: ['work'],
    bufferMinutes: 5,
    exceptions: { [today]: { start: '10:00' } },
  },
  'dar-adarave-goals': { title: 'Goal', ...planFields, areaId: 'areas 0', startDate: today },
  'dar-adarave-projects': {
    title: 'Project',
    ...planFields,
    goalId: 'goals 0',
    sortOrder: 10,
    hyperzelvo: {
      enabled: true,
      scheduledDays: ['wednesday'],
      scheduledTime: '15:00',
      scheduledDuration: 30,
      completions: [{ date: today, completedAt: `${today}T08:00:00.000Z` }],
      templateTasks: [{ id: 't', name: 'Template' }],
    },
  },
  'dar-adarave-areas': { name: 'Area', color: 'bg-red-500', order: 10 },
  'dar-adarave-today-routines': { name: 'Routine', bucket: 'everyday', startTime: '08:00', duration: 15 },
}

/** By stored key: one entry of a sound map. */
const maps = {
  'dar-adarave-daily-notes': { text: 'What happened', lastModified: `${today}T08:00:00.000Z` },
  'dar-adarave-habit-logs': { 'habits 0': 2, 'habits 1': 1 },
  'dar-adarave-focus-log': { totalMinutes: 50, sessions: 2, spans: [{ start: 500, end: 550 }] },
  'hush-journal-meta': {
    date: today,
    text: 'An entry',
    city: 'Here',
    weather: '12°C',
    timeZone: 'Europe/Berlin',
    pinned: true,
    comments: { c: { id: 'c', text: 'Yes', createdAt: `${today}T08:00:00.000Z` } },
    createdAt: `${today}T08:00:00.000Z`,
  },
  'hush-period-notes': { text: 'A month', updatedAt: `${today}T08:00:00.000Z` },
  'hush-plan-meta': { category: 'work', priority: 2, started: true },
  'hush-focus-records': { id: 'f', date: today, minutes: 25 },
}
/**
 * Each map gets all of these names, whether it goes by day, month, year or id, so that it also
 * meets keys of another kind.
 */
const mapNames = [today, '2026-03-10', '2026-03', '2026', 'entry:1', 'goals 0', 'projects 0', 'soon']

/**
 * Nested objects are copied in their turn or replaced, never changed in place, because the
 * templates are shared by all seeds. The names are taken before anything is deleted, so one can be
 * drawn twice, and a deleted field can come back with an odd value.
 */
function odd(fields: object, chance: Chance): Record<string, unknown> {
  const copy: Record<string, unknown> = { ...fields }
  const names = Object.keys(copy)
  for (const _ of times(chance.between(0, 3), () => 0)) {
    const name = chance.pick(names)
    const part = copy[name]
    // A field is dropped in 20 of 100 cases. Of the other 80, a nested object is spoiled inside in
    // 32 and replaced in 48; a plain value or an array is replaced in all 80.
    if (chance.percent(20)) delete copy[name]
    else if (chance.percent(40) && part instanceof Object && !Array.isArray(part)) copy[name] = odd(part, chance)
    else copy[name] = chance.pick(oddValues)
  }
  return copy
}

/** Stored texts by their keys. Every record has an id: without one a file is refused as a whole. */
export function oddPayload(seed: number): Record<string, string> {
  const chance = seededChance(seed)
  const records = Object.entries(lists).map(([key, fields]) => {
    const prefix = key.replace('dar-adarave-', '')
    // The id is set after the spoiled fields, so it overrides what they hold. The first task is
    // 'tasks 0'.
    const list = times(chance.between(1, 6), index => ({ ...odd(fields, chance), id: `${prefix} ${index}` }))
    return [key, JSON.stringify(list)]
  })
  const entries = Object.entries(maps).map(([key, fields]) => {
    const entry = () => (chance.percent(10) ? chance.pick(oddValues) : odd(fields, chance))
    return [key, JSON.stringify(Object.fromEntries(mapNames.map(name => [name, entry()])))]
  })
  return {
    ...Object.fromEntries([...records, ...entries]),
    'dar-adarave-routines-date': today,
    'dar-adarave-task-completed-uids': JSON.stringify([chance.pick(oddValues)]),
    'dar-adarave-deleted-task-ids': JSON.stringify({ 'tasks 5': chance.pick(oddValues) }),
    'dar-adarave-routine-definitions': JSON.stringify({ everyday: [odd({ id: 'r', name: 'Routine' }, chance)] }),
  }
}

/** Many files put together into one planner; of the same day's entries the last one stays. */
export function oddPlanner(firstSeed: number, count: number): Record<string, string> {
  const files = times(count, index => oddPayload(firstSeed + index))
  const texts = Object.keys(files[0] ?? {}).map(key => {
    const parts = files.map(file => file[key] ?? '')
    // The first character tells the kind: lists are put one after another, maps are merged, and
    // the bare date of the routines, which is no JSON, is taken from the first file.
    if (!parts[0]?.startsWith('[')) return [key, parts[0]?.startsWith('{') ? joinMaps(parts) : parts[0]]
    // `seed` is here the place of the file in this planner, from 0. Each file begins again at
    // 'tasks 0', so that of the fourth becomes 'tasks 0 3'; otherwise ids would clash. Odd values
    // in the list of completed ids pass unchanged unless they have an id themselves.
    const records = parts.flatMap((part, seed) =>
      (JSON.parse(part) as unknown[]).map(record =>
        record instanceof Object && 'id' in record ? { ...record, id: `${record.id} ${seed}` } : record,
      ),
    )
    return [key, JSON.stringify(records)]
  })
  return Object.fromEntries(texts)
}

/**
 * Later files win name by name, and an entry is taken whole. As the files use the same names, what
 * stays is the last one's: of seeds 0 to 19, that of 19.
 */
const joinMaps = (parts: string[]) => JSON.stringify(Object.assign({}, ...parts.map(part => JSON.parse(part))))
