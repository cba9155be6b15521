/*
 * Runs `createPlannerData` against slices and a store in memory, without hooks or screens. Values
 * are put in through the slices, sent out with `buildSyncPayload` or changed with
 * `applyEngineData`, and then read back from the slices or the store. The cases cover what
 * travels, what stays on the device, the routines of a day, the refusal to empty a planner, and
 * the notes kept for other files and the vault.
 */
import { expect, it, vi } from 'vitest'
import { isFromSync } from '../../core'
import { presentId } from '../../tasks'
import { noBases } from '../merge/bases'
import { readSharedFile, writeSharedFile } from '../sharedFile'
import { createPlannerData } from './plannerData'
import { makeSlices, memoryStore, sliceNamed } from './slices.fixture'

/**
 * Today is 10 March in all cases. The expected tombstone fence, 9 January at midnight UTC, lies 60
 * days before the start of this day.
 */
const now = new Date('2026-03-10T15:00:00Z')

/**
 * `values` go by their names in the data and through `take`; `texts` go straight into the store
 * under their stored keys.
 */
function openPlanner(values: Record<string, unknown> = {}, texts: Record<string, string> = {}) {
  const slices = makeSlices()
  const store = memoryStore(texts)
  for (const [name, value] of Object.entries(values)) sliceNamed(slices, name).take(value)
  const data = createPlannerData(slices, store)
  return { ...data, store, now: (name: string) => sliceNamed(slices, name).now() }
}

const task = { id: 'a', title: 'Call mum', notes: '', subtasks: [], lastModified: '2026-03-01T09:00:00Z' }
/**
 * An event from a feed is fetched by each device and so is not sent. The next one comes from a
 * file, which no other device can fetch, so it travels like a task of the user's own.
 */
const feedEvent = { ...task, id: 'event', imported: true }
const fileEvent = { ...feedEvent, id: 'from a file', importSource: 'file' }

it('holds what the user has made, and when each setting was changed', () => {
  const planner = openPlanner(
    { tasks: [task, feedEvent, fileEvent], completedTaskUids: ['x::2026-03-01'], syncUrl: 'https://feed.example' },
    { 'dar-adarave-deleted-task-ids': '{"gone":"2026-03-01"}', 'dar-adarave-habits-enabled-updated-at': '2026-03-02' },
  )
  const { data } = planner.buildSyncPayload(now)
  // Nothing is stored for the deleted goals or the stamp of the routines: the map comes out empty,
  // the stamp as null.
  expect(data).toMatchObject({
    tasks: [task, fileEvent],
    completedTaskUids: ['x::2026-03-01'],
    icsCalendars: [{ id: 'primary' }],
    deletedTaskIds: { gone: '2026-03-01' },
    deletedGoalIds: {},
    habitsEnabledUpdatedAt: '2026-03-02',
    routinesEnabledUpdatedAt: null,
    tombstonePrunedBefore: '2026-01-09T00:00:00.000Z',
  })
  // Compared by identity, not by content: a value built anew at each reading would look like a
  // change to `isSameReading`.
  const again = planner.buildSyncPayload(now).data
  expect(Object.keys(data).filter(key => data[key] !== again[key])).toEqual([])
})

it('takes what comes in, and keeps what no other device can know', () => {
  const feed = { id: 'work', name: 'Work', url: 'https://work.example', username: 'ann', password: 'secret' }
  const planner = openPlanner({
    tasks: [{ ...task, starredDate: '2026-03-10', deferrals: 2 }, feedEvent],
    icsCalendars: [feed],
  })
  const { username, password, ...sentFeed } = feed
  expect(planner.buildSyncPayload(now).data.icsCalendars).toEqual([sentFeed])
  // Comes in without a starred date and with 1 deferral, against 2 here.
  const changed = { ...task, title: 'Call dad', deferrals: 1 }
  const data = {
    tasks: [changed],
    icsCalendars: [{ ...sentFeed, name: 'Office' }],
    deletedTaskIds: { b: '2026-03-02' },
  }
  expect(planner.applyEngineData(data, { now })).toBe(true)
  // The title is the incoming one, while the starred date and the 2 deferrals stay. The feed event
  // stays as well, though the incoming list lacks it, because sync does not govern it.
  expect(planner.now('tasks')).toEqual([{ ...changed, starredDate: '2026-03-10', deferrals: 2 }, feedEvent])
  expect(isFromSync(planner.now('tasks'))).toBe(true)
  expect(planner.now('icsCalendars')).toEqual([{ ...feed, name: 'Office' }])
  expect(planner.store.read('dar-adarave-deleted-task-ids')).toBe('{"b":"2026-03-02"}')
})

it('what is open for a task goes on when another device has given it a new id', () => {
  const planner = openPlanner({ tasks: [{ ...task, id: 'line' }] })
  // The other device has retired `line` in favour of `reference`, so whatever still holds the old
  // id must be led to the new one.
  const retiredTaskIds = { line: { retiredAt: '2026-03-02T09:00:00Z', successor: 'reference' } }
  planner.applyEngineData({ tasks: [{ ...task, id: 'reference' }], retiredTaskIds }, { now })
  expect(presentId('line')).toBe('reference')
})

// With a date of 9 March all four routine keys are left out, so the own routine stays and no tick
// comes in. With 10 March they are taken, but the tick dated 9 March is dropped.
it.each([
  ['2026-03-09', [{ id: 'own' }], {}],
  ['2026-03-10', [{ id: 'theirs' }], { theirs: '2026-03-10' }],
])('takes the routines of no day but today: %s', (routinesDate, routines, completions) => {
  const planner = openPlanner({ todayRoutines: [{ id: 'own' }] })
  const routineCompletions = { theirs: '2026-03-10', yesterdays: '2026-03-09' }
  planner.applyEngineData(
    { routinesDate, todayRoutines: [{ id: 'theirs' }], routineCompletions },
    { now, allowEmpty: true },
  )
  expect([planner.now('todayRoutines'), planner.now('routineCompletions')]).toEqual([routines, completions])
})

it('drops ticks of another day for good, and leaves all else of the routines as it was', () => {
  const planner = openPlanner()
  const taken = '2026-03-10T08:05:00.000Z'
  planner.applyEngineData(
    {
      routinesDate: '2026-03-10',
      routineCompletions: { done: '2026-03-10', early: '2026-03-09', late: '2026-03-09' },
      routineCompletionTimestamps: { done: taken, open: taken, early: '2026-03-09T08:00:00.000Z', late: taken },
    },
    { now, allowEmpty: true },
  )
  expect(planner.now('routineCompletions')).toEqual({ done: '2026-03-10' })
  // Dropped ticks get a stamp from local midnight, which is 23:00 UTC on 9 March in a zone one
  // hour ahead; these values need such a zone. `early` was stamped before that and gets midnight
  // itself. `late` was stamped after it, at 08:05:00.000, and gets one millisecond more, so that
  // the removal beats the copies elsewhere. `open` has no tick and keeps its stamp.
  expect(planner.now('routineCompletionTimestamps')).toEqual({
    ...{ done: taken, open: taken },
    ...{ early: '2026-03-09T23:00:00.000Z', late: '2026-03-10T08:05:00.001Z' },
  })
})

it('is emptied only by somebody who means it', () => {
  // Keeps the expected complaint out of the test's output.
  const complaint = vi.spyOn(console, 'error').mockReturnValue()
  const planner = openPlanner({ tasks: [task] })
  // One task here against none coming in: the call returns before anything is written.
  expect(planner.applyEngineData({ tasks: [] }, { now })).toBe(false)
  expect(complaint).toHaveBeenCalledWith('applyEngineData aborted: remote has 0 tasks but local has', 1)
  expect(planner.now('tasks')).toEqual([task])
  planner.applyEngineData({ tasks: [] }, { now, allowEmpty: true })
  expect(planner.now('tasks')).toEqual([])
})

it('remembers for other files on which text a note rests that comes in', () => {
  const notes = (text: string) => ({ '2026-03-10': { text, lastModified: '2026-03-10T09:00:00Z' } })
  const planner = openPlanner({ tasks: [task], dailyNotes: notes('Rain') })
  // Starts with a file that is held but has no bases yet, so the base found below comes from the
  // two calls.
  writeSharedFile(planner.store, { heldAt: '2026-03-10T09:00:00Z', ...noBases })
  for (const text of ['Rain and wind', 'Sun'])
    planner.applyEngineData({ tasks: [task], dailyNotes: notes(text) }, { now })
  // The base is the text from before the first change. The second call must not replace it with
  // "Rain and wind".
  expect(readSharedFile(planner.store).noteBases).toEqual({ '2026-03-10': ['Rain'] })
})

it('notes for the vault of this device what comes into a day', () => {
  const planner = openPlanner({ tasks: [task] }, { 'dar-adarave-obsidian-config': '{"enabled":true}' })
  planner.applyEngineData(
    { tasks: [task], dailyNotes: { '2026-03-10': { text: 'Rain', lastModified: now.toISOString() } } },
    { now },
  )
  expect(planner.store.read('tolvane-vault-unseen-notes')).toContain('2026-03-10')
})
