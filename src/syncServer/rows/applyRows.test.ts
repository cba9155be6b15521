/*
 * Feeds rows, as the server would hand them over, to applyRows and checks what becomes of the
 * planner. Small builders make living and deleted rows on one fixed day, and take merges them into
 * an otherwise empty planner at noon. Most cases look at two results together: the merged data,
 * and the dirty ids of rows that the server must hold otherwise. An id too many there would have
 * devices answer each other without end, and one too few would leave the server without a change.
 */
import { expect, it } from 'vitest'
import type { SyncData } from '../../sync/merge/syncData'
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
import { type ApplyOptions, applyRows, restingRows } from './applyRows'
import { type Entity, entityIdOf } from './entities'
import type { PulledRow } from './rowMerge'
import { entityToSend } from './sentEntity'

const at = (time: string) => `2026-03-10T${time}:00.000Z`
const now = new Date(at('12:00'))

const living = (entity: Entity, id = String(entity._key)) => ({
  entityId: entityIdOf(entity._kind, id),
  entity,
  deletedAt: 0,
})
/**
 * Records carry no _key, which is how they land in the list of their kind; the row's id comes from
 * the value.
 */
const record = (kind: string, value: { id: string }) => living({ _kind: kind, value }, value.id)
/**
 * The extra part carries what is stored beside the value, such as the time when the setting was
 * changed.
 */
const setting = (key: string, value: unknown, extra?: Record<string, unknown>) =>
  living({ _kind: 'singleton', _key: key, value, ...(extra && { _extra: extra }) })
const deletion = (entityId: string, time: string): PulledRow => ({
  entityId,
  entity: null,
  deletedAt: Date.parse(at(time)),
})

/**
 * Own fields replace those of the empty planner, and options replace defaults under which nothing
 * is known of earlier rounds.
 */
function take(own: SyncData, rows: PulledRow[], options: Partial<ApplyOptions> = {}) {
  const planner = { ...emptyPlanner, ...own }
  const applied = applyRows(planner, rows, {
    now,
    entityOf: () => undefined,
    noteBases: {},
    lineages: {},
    unsent: [],
    unheardCopies: () => [],
    isBehind: false,
    ...options,
  })
  // Compares identity, not content: applyRows must hand back the very same object when nothing has
  // changed.
  return { ...applied, isSame: applied.data === planner }
}

const task = (time: string, fields: object = {}) => ({ id: 'a', title: 'Tea', lastModified: at(time), ...fields })

// Each case gives the own tasks, the pulled one, the expected list and whether the row goes back.
// The later copy wins, but archived and the higher count of deferrals survive from the earlier one
// unless the later says archived: false outright. On equal times the own copy stays and nothing is
// sent.
it.each([
  ['is new', [], task('10:00'), [task('10:00')], false],
  ['is later', [task('09:00')], task('10:00', { title: 'Milk' }), [task('10:00', { title: 'Milk' })], false],
  ['is earlier: the server lacks this one', [task('10:00')], task('09:00', { title: 'Milk' }), [task('10:00')], true],
  [
    'lacks what only this device knows',
    [task('09:00', { archived: true, deferrals: 2 })],
    task('10:00', { deferrals: 1 }),
    [task('10:00', { archived: true, deferrals: 2 })],
    true,
  ],
  [
    'was taken back knowingly',
    [task('09:00', { archived: true })],
    task('10:00', { archived: false }),
    [task('10:00', { archived: false })],
    false,
  ],
  ['was changed in the same instant', [task('10:00')], task('10:00', { title: 'Milk' }), [task('10:00')], false],
])('takes a task that %s', (_, tasks, pulled, merged, isDirty) => {
  const { data, dirty } = take({ tasks }, [record('tasks', pulled)])
  expect(data.tasks).toEqual(merged)
  expect(dirty).toEqual(isDirty ? ['tasks:a'] : [])
})

// The columns are own time and notes, their time and notes, the joined notes, and the time of the
// later copy. Null means that the later copy's notes stand as they are.
it.each([
  ['here, before a later tick elsewhere', '09:00', 'milk\nbread', '10:00', 'milk', 'milk\nbread', '10:00'],
  ['elsewhere, before a later change here', '10:00', 'milk', '09:00', 'milk\neggs', 'milk\neggs', '10:00'],
  ['on both devices', '10:00', 'bread\nmilk', '09:00', 'milk\neggs', 'bread\nmilk\neggs', '10:00'],
  ['on both, and were joined already', '10:00', 'bread\nmilk\neggs', '09:00', 'milk\neggs', null, '10:00'],
  ['nowhere', '09:00', 'milk', '10:00', 'milk', null, '10:00'],
  ['where this copy was not known', '08:00', 'milk', '07:00', 'tea', 'tea\n\nmilk', '08:00'],
])('keeps notes of a task that were typed %s', (_, ownTime, ownNotes, theirTime, theirNotes, notes, latest) => {
  // What both devices last agreed on: the notes "milk" at 08:00. Lines are joined by what each
  // side changed since.
  const agreed: Entity = { _kind: 'tasks', value: task('08:00', { notes: 'milk' }) }
  const own = task(ownTime, { notes: ownNotes })
  const theirs = task(theirTime, { notes: theirNotes, completed: true })
  const { data, dirty } = take({ tasks: [own] }, [record('tasks', theirs)], { entityOf: () => agreed })
  const kept = latest === theirTime ? theirs : own
  // A joined copy is stamped one millisecond after the later of both, here 10:00:00.001, so it is
  // newer than either source.
  const lastModified = new Date(Date.parse(at(latest)) + 1).toISOString()
  // The tick as well, unless the other device had not seen what was agreed on.
  const isTicked = theirTime > '08:00'
  const joined = { ...kept, ...(notes !== null && { notes }), ...(isTicked && { completed: true }), lastModified }
  // Only where their copy is the later and its notes stand is there nothing to join, and so
  // nothing to send.
  const isSame = notes === null && kept === theirs
  expect(data.tasks).toEqual([isSame ? kept : joined])
  expect(dirty).toEqual(isSame ? [] : ['tasks:a'])
})

// The task and the deletion are known here already, and the deleted goal never was.
it('leaves a planner that lacks nothing the same object', () => {
  const rows = [
    record('tasks', task('10:00')),
    setting('deletedTaskIds', { b: at('09:00') }),
    deletion('goals:c', '09:00'),
  ]
  const { isSame, dirty } = take({ tasks: [task('10:00')], deletedTaskIds: { b: at('09:00') } }, rows)
  expect({ isSame, dirty }).toEqual({ isSame: true, dirty: [] })
})

// Both copies have the same lastModified, so the import's own timestamp decides: 11:00 here beats
// 10:00 there, and the habit goes back.
it('lets a health import count that came later into the same habit', () => {
  const habit = { id: 'h', name: 'Walk', lastModified: at('09:00') }
  const imported = (time: string) => ({ ...habit, lastAutoSync: { deviceId: 'phone', timestamp: at(time) } })
  const { data, dirty } = take({ habits: [imported('11:00')] }, [record('habits', imported('10:00'))])
  expect(data.habits).toEqual([imported('11:00')])
  expect(dirty).toEqual(['habits:h'])
})

// A deletion at 10:00 takes a task last changed at 10:00, as a tie goes to the deletion. A change
// at 12:00 outlives it, and the row is sent again.
it('deletes a record with its row, unless it was changed since', () => {
  expect(take({ tasks: [task('10:00')] }, [deletion('tasks:a', '10:00')])).toMatchObject({
    data: { tasks: [] },
    dirty: [],
  })
  const edited = take({ tasks: [task('12:00')] }, [deletion('tasks:a', '10:00')])
  expect(edited).toMatchObject({ isSame: true, dirty: ['tasks:a'] })
})

// First the goal's deletion reaches a device with the project, then the project reaches a device
// that knows of the deletion. Both must drop goalId and send the project, or the server would keep
// pointing to a goal that is gone.
it('frees a project whose goal is deleted, whichever of both comes in', () => {
  const plan = { id: 'p', title: 'Garden', updatedAt: at('11:00') }
  const project = { ...plan, goalId: 'g' }
  const deletedGoalIds = { g: at('10:00') }
  const goals = [{ id: 'g', updatedAt: at('09:00') }]
  const rows = [setting('deletedGoalIds', deletedGoalIds), deletion('goals:g', '10:00')]
  for (const { data, dirty } of [
    take({ goals, projects: [project] }, rows),
    take({ deletedGoalIds }, [record('projects', project)]),
  ]) {
    expect(data.projects).toEqual([plan])
    expect(dirty).toEqual(['projects:p'])
  }
  // The goal itself may have yet to come.
  expect(take({}, [record('projects', project)]).data.projects).toEqual([project])
})

// The deletion is an hour later than the record and would remove a task, but records of this list
// stay, and their row goes back.
it('never deletes what was done', () => {
  const ruzaRecords = [{ id: 'r', updatedAt: at('09:00') }]
  expect(take({ ruzaRecords }, [deletion('ruzaRecords:r', '10:00')])).toMatchObject({
    isSame: true,
    dirty: ['ruzaRecords:r'],
  })
})

// A copy from 09:00 is older than the deletion at 10:00, so it stays out and its row is marked for
// the server. One changed at 11:00 is newer and returns.
it('keeps a task deleted that another device sends again, and one that was put back', () => {
  const deletedTaskIds = { a: at('10:00') }
  expect(take({ deletedTaskIds }, [record('tasks', task('09:00'))])).toMatchObject({ isSame: true, dirty: ['tasks:a'] })
  expect(take({ deletedTaskIds }, [record('tasks', task('11:00'))]).data.tasks).toEqual([task('11:00')])
})

// Both old deletions are past the limit, but the row of task a is still unsent, so its deletion is
// kept while that of b is dropped.
it('forgets deletions after two months, but for those that have yet to be sent', () => {
  const longAgo = '2025-11-01T00:00:00.000Z'
  const rows = [setting('deletedTaskIds', { c: at('10:00') })]
  const { data, dirty } = take({ deletedTaskIds: { a: longAgo, b: longAgo } }, rows, { unsent: ['tasks:a'] })
  expect(data.deletedTaskIds).toEqual({ a: longAgo, c: at('10:00') })
  expect(dirty).toEqual(['singleton:deletedTaskIds'])
  // What goes out is pruned once more: the planner holds on to the deletion of a, yet the row that
  // is sent has only that of c.
  const sent = entityToSend(setting('deletedTaskIds', data.deletedTaskIds).entity, {
    ...{ now, lineages: {}, deviceId: '' },
    entityOf: () => undefined,
  })
  expect(sent.value).toEqual({ c: at('10:00') })
})

const enabled = (value: boolean, time: string) => ({ habitsEnabled: value, habitsEnabledUpdatedAt: at(time) })
// The pulled setting is from 10:00, so it beats 09:00 and loses to 11:00, when the own one is sent
// instead. With several users, the setting belongs to the device and is neither taken nor sent.
it('takes the later of two settings, and keeps its own in a household', () => {
  const row = setting('habitsEnabled', false, { habitsEnabledUpdatedAt: at('10:00') })
  expect(take(enabled(true, '09:00'), [row]).data).toMatchObject(enabled(false, '10:00'))
  expect(take(enabled(true, '11:00'), [row])).toMatchObject({ isSame: true, dirty: ['singleton:habitsEnabled'] })
  expect(take({ ...enabled(true, '09:00'), multiUserEnabled: true }, [row])).toMatchObject({ isSame: true, dirty: [] })
})

// Removing the address counts as a change like any other. Its time of 10:00 beats the listed 09:00
// here, and it also wins on a device that still has the listed one.
it.each([
  ['a corrected address', 'new', 'old'],
  ['a removed address', '', 'old'],
])('does not turn back %s', (_, own, listed) => {
  const address = (syncUrl: string, time: string) => ({ syncUrl, syncUrlUpdatedAt: at(time) })
  const row = setting('syncUrl', listed, { syncUrlUpdatedAt: at('09:00') })
  expect(take(address(own, '10:00'), [row])).toMatchObject({ isSame: true, dirty: ['singleton:syncUrl'] })
  const reply = setting('syncUrl', own, { syncUrlUpdatedAt: at('10:00') })
  expect(take(address(listed, '09:00'), [reply])).toMatchObject({ data: address(own, '10:00'), dirty: [] })
})

// Both keys differ from the server's, and still neither value moves in either direction.
it('sends nothing back because of what belongs to a device', () => {
  const own = { weatherZip: '1010', tombstonePrunedBefore: at('00:00') }
  const rows = [setting('weatherZip', '8020'), setting('tombstonePrunedBefore', '2026-03-11T00:00:00.000Z')]
  expect(take(own, rows)).toMatchObject({ isSame: true, dirty: [] })
})

// A retention of 0 days turns forgetting off. Dropping the old tick doesn't make the row dirty,
// since the pulled side is pruned by the same limit before the two are compared.
it.each([
  ['after a year', 365, ['new']],
  ['never', 0, ['old::2020-01-01', 'new']],
])('forgets ticks of calendar to-dos %s', (_, retentionDays, kept) => {
  const row = setting('completedTaskUids', ['old::2020-01-01', 'new'])
  const { data, dirty } = take({ completedTaskUids: ['old::2020-01-01'] }, [row], { retentionDays })
  expect([data.completedTaskUids, dirty]).toEqual([kept, []])
})

// Thirty days before 11 March is 9 February in UTC, but where it is still 10 March, it is 8
// February. So the tick of the 8th must stay, while that of the 5th can go.
it('remembers ticks of calendar to-dos as long as these are shown, also where UTC is a day ahead', () => {
  const row = setting('completedTaskUids', ['post::2026-02-05', 'milk::2026-02-08'])
  const { data } = take({}, [row], { retentionDays: 30, now: new Date('2026-03-11T06:00:00Z') })
  expect(data.completedTaskUids).toEqual(['milk::2026-02-08'])
})

// This device is still at 10 March and the rows are of the 11th. They come back whole in later,
// and taking them early would replace routines that are still in use.
it('keeps the routines of a day that has not begun here until it begins', () => {
  const chip = { id: 'r', name: 'Run', lastModified: at('10:00') }
  const rows = [
    setting('routinesDate', '2026-03-11'),
    living({ _kind: 'todayRoutines', _key: '2026-03-11', value: chip }, 'r'),
  ]
  const yesterday = take({ routinesDate: '2026-03-10' }, rows)
  expect(yesterday).toMatchObject({ isSame: true, dirty: [], later: rows })
  // The same rule holds back what would be sent: routines and their completions rest, and tasks
  // don't.
  const rests = restingRows({ ...emptyPlanner, routinesDate: '2026-03-10' }, rows)
  expect(['todayRoutines:x', 'singleton:routineCompletions', 'tasks:a'].map(rests)).toEqual([true, true, false])
  // Once the day has begun here, the same rows are handed in again and taken.
  expect(take({ routinesDate: '2026-03-11' }, yesterday.later)).toMatchObject({
    data: { todayRoutines: [chip] },
    later: [],
  })
})

// An undefined list isn't an empty one. Merging into it now would pass off the pulled rows as the
// whole list.
it('lets rows wait whose list is still being read', () => {
  const rows = [record('ruzaRecords', { id: 'r' })]
  expect(take({ ruzaRecords: undefined }, rows)).toMatchObject({ isSame: true, later: rows })
})

// The record is handed back under its list's key, so the caller can still tell what was left out.
it('leaves out what no screen can show', () => {
  const odd = { title: 'Without an id' }
  const { isSame, leftOut } = take({}, [living({ _kind: 'tasks', value: odd }, 'x')])
  expect({ isSame, leftOut }).toEqual({ isSame: true, leftOut: { tasks: [odd] } })
})

// The pulled copy of a is from 10:00 and newer than b from 09:00, so its title moves to b. Both
// rows are dirty: b has changed, and a must go from the server.
it('folds a retired task into its successor, and lets its row go', () => {
  const retiredTaskIds = { a: { retiredAt: at('08:00'), successor: 'b' } }
  const { data, dirty } = take({ retiredTaskIds, tasks: [{ ...task('09:00'), id: 'b' }] }, [
    record('tasks', task('10:00', { title: 'Milk' })),
  ])
  expect(data.tasks).toMatchObject([{ id: 'b', title: 'Milk' }])
  expect(dirty.sort()).toEqual(['tasks:a', 'tasks:b'])
})

// The deletion of a at 11:00 is later than the note typed at 10:00 and would take it along. Since
// a has a successor, the note moves to b first.
it('keeps what was typed into a task before its new id was known', () => {
  const { data } = take({ tasks: [task('10:00', { notes: 'Green' })] }, [
    record('tasks', { ...task('09:00'), id: 'b' }),
    setting('retiredTaskIds', { a: { retiredAt: at('11:00'), successor: 'b' } }),
    setting('deletedTaskIds', { a: at('11:00') }),
    deletion('tasks:a', '11:00'),
  ])
  expect(data.tasks).toMatchObject([{ id: 'b', notes: 'Green' }])
})

const note = (text: string, time: string) => ({ text, lastModified: at(time) })
const day = '2026-03-10'
/**
 * By device, seen holds the time of the latest note that the sender knew of when it wrote this
 * one.
 */
const noteRow = (text: string, time: string, seen: Record<string, string> = {}) =>
  living({ _kind: 'dailyNotes', _key: day, value: note(text, time), _extra: { seen } })

// Bases are texts that both sides once had. Starting from milk and bread, tea from here and eggs
// from there are both kept. An own text equal to the base gives way to theirs, and without a base
// both stand, with a blank line between.
it.each([
  ['changed on both sides', 'milk\ntea\nbread', 'milk\nbread\neggs', ['milk\nbread'], 'milk\ntea\nbread\neggs'],
  ['changed elsewhere', 'milk', 'eggs', ['milk'], 'eggs'],
  ['that have never met', 'milk', 'eggs', undefined, 'milk\n\neggs'],
])('joins notes %s', (_, own, theirs, bases, joined) => {
  const planner = { dailyNotes: { [day]: note(own, '09:00') } }
  const { data } = take(planner, [noteRow(theirs, '10:00')], { noteBases: bases ? { [day]: bases } : {} })
  expect(data.dailyNotes).toMatchObject({ [day]: { text: joined } })
})

// The own text equals the base, so "eggs" alone would win by the bases. But the row names only the
// laptop and not the phone's note of 09:00, so its sender never saw "milk", and both texts are
// kept and sent.
it('brings back the words of a note that another device wrote over unseen', () => {
  const known = { noteBases: { [day]: ['milk'] }, lineages: { [day]: { phone: at('09:00') } } }
  const planner = { dailyNotes: { [day]: note('milk', '09:00') } }
  const { data, dirty, lineages } = take(planner, [noteRow('eggs', '10:00', { laptop: at('10:00') })], known)
  expect(data.dailyNotes).toMatchObject({ [day]: { text: 'milk\n\neggs' } })
  expect(dirty).toEqual([`dailyNotes:${day}`])
  expect(lineages).toEqual({ [day]: { phone: at('09:00'), laptop: at('10:00') } })
  // This row does name the phone's note, so "milk" was replaced knowingly and stays away.
  const knowing = noteRow('eggs', '10:00', { phone: at('09:00'), laptop: at('10:00') })
  expect(take(planner, [knowing], known).data.dailyNotes).toMatchObject({ [day]: { text: 'eggs' } })
})
