// @vitest-environment happy-dom

import { beforeEach, expect, it } from 'vitest'
import { buildHushBackup, fetchImportBackup, readSyncedSnapshot } from '../../accounts'
import { isDeletedBy } from '../../lib/mergeLists'
import { recordStamp } from '../../lib/mergeStamp'
import { deletedPlans, withDeletedPlans } from './deletedPlans'

const importBackup = await fetchImportBackup()

/**
 * The deletion is only one second before now, so a stamp of now would not be enough: five seconds
 * after the deletion is 08:00:04.000, and a plan that comes back needs a stamp beyond that.
 */
const [written, deletedAt, now] = [
  '2026-03-01T08:00:00.000Z',
  '2026-03-11T07:59:59.000Z',
  new Date('2026-03-11T08:00Z'),
]
const [tasks, series, bin] = ['dar-adarave-tasks', 'dar-adarave-recurring-tasks', 'dar-adarave-recycle-bin']
const [goals, projects] = ['dar-adarave-goals', 'dar-adarave-projects']

/**
 * Two shapes of record: these carry their stamp in lastModified, those of planned (goals,
 * projects, areas) in updatedAt. Fields given by a test come last and so override the defaults.
 */
const made = (id: string, fields: object = {}) => ({ id, title: id, lastModified: written, ...fields })
type Plan = ReturnType<typeof made>
const planned = (id: string, fields: object = {}) => ({ id, title: id, updatedAt: written, ...fields })
const deletionsOf = (kind: string, ...ids: string[]) => ({
  [`dar-adarave-deleted-${kind}-ids`]: Object.fromEntries(ids.map(id => [id, deletedAt])),
})

/**
 * Replaces only the keys it is given. A test can call it again to change one list and keep its
 * deletions.
 */
function store(values: object) {
  for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value))
}
const stored = (key: string) => JSON.parse(localStorage.getItem(key) ?? 'null')

const fileOf = (values: object) =>
  buildHushBackup(Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])), now)

/** As the dialog does. Answers how many plans it offers, and what the import has brought. */
function take(values: object, bringsBack: boolean, isSeen: (plan: object) => boolean = () => true) {
  const file = fileOf(values)
  // Has to run before the import: it compares the file with what is stored at this moment.
  const deleted = deletedPlans(file, isSeen, now)
  const news = importBackup(withDeletedPlans(file, deleted, bringsBack, now), now)
  // A plan that cannot come back is in the map as false. It is not counted as offered, and
  // withDeletedPlans takes it out of the file even if bringsBack is true.
  return { offered: [...deleted.values()].filter(Boolean).length, news }
}

// The tests share one localStorage, and a deletion left over from another test would change what
// is offered.
beforeEach(() => localStorage.clear())

it('brings back deleted plans of every kind if that is wished, later than their deletion, and only once', () => {
  // Eleven plans in ten lists, two of them tasks. The routines are lists by day, the others plain
  // lists.
  const plans = {
    [tasks]: [made('day'), made('line', { importSource: 'obsidian' })],
    'dar-adarave-unscheduled': [made('inbox')],
    [series]: [made('series')],
    [bin]: [made('binned', { deletedAt: written })],
    'dar-adarave-habits': [made('habit')],
    'dar-adarave-gtd-frames': [made('frame')],
    'dar-adarave-routine-definitions': { monday: [made('routine')], everyday: [] },
    [goals]: [planned('goal')],
    [projects]: [planned('project')],
    'dar-adarave-areas': [planned('area')],
  }
  // Entries that belong to a plan but lie in maps of their own. They must stay away with their
  // plan and return with it, and they do not add to the count of eleven.
  const marks = {
    'dar-adarave-habit-logs': { '2026-03-01': { habit: 2 } },
    'hush-plan-meta': { goal: { priority: 2, updatedAt: written } },
  }
  // Tasks, inbox, series and recycle bin share one map of deletions. The task from Obsidian has
  // its deletion in another map, which is looked up only for plans with that importSource.
  store({
    ...deletionsOf('task', 'day', 'inbox', 'series', 'binned'),
    'dar-adarave-deleted-obsidian-keys': { line: deletedAt },
    ...deletionsOf('habit', 'habit'),
    ...deletionsOf('frame', 'frame'),
    ...deletionsOf('routine-chip', 'routine'),
    ...deletionsOf('goal', 'goal'),
    ...deletionsOf('project', 'project'),
    ...deletionsOf('area', 'area'),
    'dar-adarave-habit-logs': { '2026-03-01': {} },
    'hush-before-import': 'the last copy',
  })
  const file = { ...plans, ...marks }
  const before = readSyncedSnapshot()
  // Declined plans must leave no trace: the empty day left once the habit's count is taken out
  // would count as news, and a real import would replace the copy from before the last one.
  expect(take(file, false)).toEqual({ offered: 11, news: null })
  expect(readSyncedSnapshot()).toEqual(before)
  expect(stored('hush-before-import')).toBe('the last copy')

  expect(take(file, true)).toEqual({ offered: 11, news: { addedCount: 11, changedCount: 0 } })
  for (const [key, value] of Object.entries(plans)) {
    const [back, plansOfKey] = [stored(key), value].map(lists => Object.values<Plan>(lists).flat())
    expect(back?.map(({ id }) => id)).toEqual(plansOfKey?.map(({ id }) => id))
    // Devices that know only the deletion forget an instant that is 5 s older.
    for (const plan of back ?? []) expect(isDeletedBy('2026-03-11T08:00:04.000Z', recordStamp(plan))).toBe(false)
  }
  for (const [key, value] of Object.entries(marks)) expect(stored(key)).toEqual(value)
  // The plans are present again, so the deletions that brought them into the offer no longer
  // matter.
  expect(take(file, true)).toEqual({ offered: 0, news: null })
})

it('leaves the counts of a deleted habit as they are until it comes back', () => {
  const [logs, stamps] = ['dar-adarave-habit-logs', 'dar-adarave-habit-log-timestamps']
  store({
    ...deletionsOf('habit', 'habit'),
    [logs]: { '2026-03-01': { habit: 2 } },
    [stamps]: { '2026-03-01:habit': written },
  })
  const before = readSyncedSnapshot()
  const later = '2026-03-03T08:00:00.000Z'
  // The count of 5 has a later stamp than the 2 that is stored. If only the habit were left out,
  // that stamp would still win, so counts and stamps have to go with it.
  const file = {
    'dar-adarave-habits': [made('habit')],
    [logs]: { '2026-03-01': { habit: 5 }, '2026-03-02': { habit: 1 } },
    [stamps]: { '2026-03-01:habit': later, '2026-03-02:habit': later },
  }
  expect(take(file, false).news).toBeNull()
  expect(readSyncedSnapshot()).toEqual(before)
  take(file, true)
  // With the habit back, the later stamp counts: 2 becomes 5, and the second day is added.
  expect(stored(logs)).toEqual(file[logs])
})

it('leaves what is there as it is, also under another id, as a series or in the recycle bin', () => {
  // Four ways in which a deleted id is still held: former lives on as its successor, single became
  // the series run, binned lies in the recycle bin, and undone is a series in the file whose task
  // is present here.
  store({
    ...deletionsOf('task', 'former', 'single', 'binned', 'undone'),
    'dar-adarave-retired-task-ids': { former: { retiredAt: deletedAt, successor: 'present' } },
    [tasks]: [made('present'), made('opened')],
    [series]: [made('run', { madeOf: { id: 'single' } })],
    [bin]: [made('binned', { deletedAt })],
  })
  const before = readSyncedSnapshot()
  const file = {
    [tasks]: [made('former'), made('single'), made('binned')],
    [series]: [made('undone', { madeOf: { id: 'opened' } })],
  }
  expect(take(file, true)).toEqual({ offered: 0, news: null })
  expect(readSyncedSnapshot()).toEqual(before)

  // Once its successor is gone, too, nothing else holds the task.
  store({ [tasks]: [made('opened')] })
  // Only former is free now: run still holds single, the bin still holds binned, and opened still
  // holds undone.
  expect(take(file, true).offered).toBe(1)
  expect(stored(tasks)).toMatchObject([{ id: 'opened' }, { id: 'former' }])
})

it('gives a goal its projects back that have no other one now, as they are', () => {
  // Both projects were changed here after the file was written. One has no goal any more, the
  // other has a new one.
  store({
    ...deletionsOf('goal', 'goal'),
    [projects]: [
      planned('alone', { title: 'Renamed', updatedAt: deletedAt }),
      planned('moved', { goalId: 'other', updatedAt: deletedAt }),
    ],
  })
  const file = {
    [goals]: [planned('goal')],
    [projects]: [planned('alone', { goalId: 'goal' }), planned('moved', { goalId: 'goal' })],
  }
  take(file, false)
  expect(stored(projects)[0].goalId).toBeUndefined()
  // The goal is what was added, and alone is what changed. It keeps its new title, since the link
  // is put into the record from here and not into the older one from the file.
  expect(take(file, true).news).toEqual({ addedCount: 1, changedCount: 1 })
  expect(stored(projects)).toMatchObject([{ title: 'Renamed', goalId: 'goal' }, { goalId: 'other' }])
})

it('brings back an open project alone whose goal is in the archive by now', () => {
  store({
    ...deletionsOf('project', 'project'),
    [goals]: [planned('goal', { status: 'archived', updatedAt: deletedAt })],
  })
  // withDeletedPlans leaves the goalId in the file's project. The link is dropped during the
  // import, as the goal here stays archived.
  take({ [goals]: [planned('goal')], [projects]: [planned('project', { goalId: 'goal', status: 'active' })] }, true)
  expect(stored(projects)).toEqual([planned('project', { status: 'active', updatedAt: expect.any(String) })])
})

it('neither offers nor brings what the user does not see, or what a feed brings', () => {
  store({ ...deletionsOf('task', 'theirs', 'event', 'own'), [tasks]: [] })
  const file = {
    [tasks]: [made('event', { imported: true }), made('own')],
    [series]: [made('theirs', { assignedUserSyncIds: ['bo'] })],
  }
  // Plays the part of a planner with several users: a plan that names its users counts as somebody
  // else's.
  const isSeen = (plan: object) => !('assignedUserSyncIds' in plan)
  expect(take(file, true, isSeen)).toEqual({ offered: 1, news: { addedCount: 1, changedCount: 0 } })
  expect(stored(tasks)).toMatchObject([{ id: 'own' }])
})
