/*
 * Pins down how two synced payloads become one: which copy of a record counts, when the words of
 * both are joined, and in which single list a task ends up. The helpers build payloads of JSON
 * texts with stamps a few minutes apart, and merge parses the result again for comparison. Three
 * kinds of call recur: without options, with the payload on which both sides last agreed, and with
 * preserveProfile, which stands for reading a file. Many expectations differ just by that option.
 */
import { describe, expect, it } from 'vitest'
import { type MergeOptions, mergeSyncedPayloads } from './mergePayloads'
import type { SyncedKey, SyncedPayload } from './syncedKeys'

/**
 * Stamps lie in one hour of one day, so a larger minute is a later stamp. They end in .000Z, on
 * which the expectations that replace .000 by .001 rely.
 */
const at = (minute: number) => new Date(Date.UTC(2025, 2, 4, 9, minute)).toISOString()
const texts = (values: Partial<Record<SyncedKey, unknown>>): SyncedPayload =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]))
const ann = { nickname: 'Ann', updatedAt: at(1) }

/**
 * Parses every text of the result, so it suits keys that hold JSON. A payload with the plain date
 * of the routine day has to go to mergeSyncedPayloads directly.
 */
function merge(
  own: Partial<Record<SyncedKey, unknown>>,
  theirs: Partial<Record<SyncedKey, unknown>>,
  options?: MergeOptions,
) {
  const merged = mergeSyncedPayloads(texts(own), texts(theirs), options)
  return Object.fromEntries(Object.entries(merged).map(([key, text]) => [key, JSON.parse(text)]))
}

/**
 * Without a minute the record has no lastModified at all, which is a case of its own; what is in
 * more comes last and can override the rest.
 */
const task = (id: string | number, minute?: number, more: object = {}) => ({
  id,
  ...(minute !== undefined && { lastModified: at(minute) }),
  ...more,
})
const day = 'dar-adarave-tasks'
const inbox = 'dar-adarave-unscheduled'
const bin = 'dar-adarave-recycle-bin'
const repeated = 'dar-adarave-recurring-tasks'
const deleted = 'dar-adarave-deleted-task-ids'

describe('mergeSyncedPayloads', () => {
  // Each row holds a title, the key, the own value, the incoming one and the result. Ids 1 and '1'
  // count as the same record. In the series, tue was ticked at minute 1 and has a stamp of minute
  // 2 without a tick on the other side, so it was taken back there; mon and wed stay. Equal focus
  // minutes, 30 and 30, leave the own entry with from: 1.
  const cases: [string, SyncedKey, unknown, unknown, unknown][] = [
    [
      'records: the later one at its old place, new ones behind',
      day,
      [task(1, 1), task('2', 5)],
      [task(3, 1), task('1', 2), task(2, 4)],
      [task('1', 2), task('2', 5), task(3, 1)],
    ],
    [
      'series: the later one, with the later tick of each date',
      'dar-adarave-recurring-tasks',
      [task(1, 3, { completedDates: ['mon', 'tue'], completedDatesTimestamps: { mon: at(1), tue: at(1) } })],
      [task(1, 2, { completedDates: ['wed'], completedDatesTimestamps: { tue: at(2), wed: at(2) } })],
      [
        task(1, 3, {
          completedDates: ['mon', 'wed'],
          completedDatesTimestamps: { mon: at(1), tue: at(2), wed: at(2) },
        }),
      ],
    ],
    [
      'habits: the later one, with the later import of health data',
      'dar-adarave-habits',
      [task(1, 2, { name: 'Steps a day', lastAutoSync: { deviceId: 'a', timestamp: at(3) } }), task(2, 1)],
      [task(1, 1, { name: 'Steps', lastAutoSync: { deviceId: 'b', timestamp: at(4) } }), task(2, 2)],
      [task(1, 2, { name: 'Steps a day', lastAutoSync: { deviceId: 'b', timestamp: at(4) } }), task(2, 2)],
    ],
    ['completed calendar items: both', 'dar-adarave-task-completed-uids', ['a', 'b'], ['c', 'a'], ['a', 'b', 'c']],
    ['switches: the incoming one', 'dar-adarave-habits-enabled', true, false, false],
    [
      'notes: the later one',
      'dar-adarave-daily-notes',
      { mon: task(1, 2), tue: task(1, 2) },
      { mon: task(2, 1), tue: task(2, 3), wed: task(2, 1) },
      { mon: task(1, 2), tue: task(2, 3), wed: task(2, 1) },
    ],
    ['instants: the later one', deleted, { a: at(2), b: at(2) }, { a: at(1), b: at(3) }, { a: at(2), b: at(3) }],
    [
      'focus: more minutes',
      'hush-focus-base',
      { mon: { totalMinutes: 30, from: 1 }, tue: {} },
      { mon: { totalMinutes: 30, from: 2 }, tue: { totalMinutes: 5 } },
      { mon: { totalMinutes: 30, from: 1 }, tue: { totalMinutes: 5 } },
    ],
    ['the profile: the later one', 'hush-profile', { nickname: 'old' }, ann, ann],
    [
      'the profile: never one in which nothing is told',
      'hush-profile',
      { onboarded: true, updatedAt: at(2) },
      ann,
      ann,
    ],
  ]
  it.each(cases)('joins %s', (_, key, own, theirs, merged) => {
    expect(merge({ [key]: own }, { [key]: theirs })).toEqual({ [key]: merged })
  })

  // Water goes down from 3 to 2, as the 2 has the later stamp. Walk has equal stamps and read has
  // none, so the larger counts hold, 2 and 4; swim is known to one side and is simply added.
  it('takes a habit count with a later stamp of that day and habit; without a difference, the larger one', () => {
    const logs = 'dar-adarave-habit-logs'
    const stamps = 'dar-adarave-habit-log-timestamps'
    const merged = merge(
      { [logs]: { mon: { water: 3, walk: 1, read: 4 } }, [stamps]: { 'mon:water': at(1), 'mon:walk': at(2) } },
      { [logs]: { mon: { water: 2, walk: 2, read: 2, swim: 2 } }, [stamps]: { 'mon:water': at(2), 'mon:walk': at(2) } },
    )
    expect(merged[logs]).toEqual({ mon: { water: 2, walk: 2, read: 4, swim: 2 } })
  })

  it('keeps the words of both where a note was changed on both sides, but takes the later one from a file', () => {
    const notes = (text: string, minute: number) => ({
      'dar-adarave-daily-notes': { mon: { text, lastModified: at(minute) } },
    })
    const textOf = (options: MergeOptions) =>
      merge(notes('milk\nbread and jam', 2), notes('milk\nbread\neggs', 3), options)['dar-adarave-daily-notes'].mon.text
    // Measured against the agreed text, one side has changed the second line and the other has
    // added a third, so both changes fit into one note. Without the agreed text, as below, the
    // copy of minute 3 replaces the other whole, and the jam is lost.
    expect(textOf({ agreed: texts(notes('milk\nbread', 1)) })).toBe('milk\nbread and jam\neggs')
    expect(textOf({ preserveProfile: true })).toBe('milk\nbread\neggs')
  })

  // The columns are the agreed value, the own, the incoming and the result. A deletion at minute 3
  // gives way to words added at minute 2, since they would be lost otherwise; a mere like does not
  // outweigh it. The entry brought back is stamped one millisecond after the deletion, which makes
  // it later than both copies.
  it.each<[string, SyncedKey, unknown, unknown, unknown, unknown]>([
    [
      'a paragraph here, a line and a place there',
      'hush-journal-meta',
      { 'entry:1': { text: 'Rain', updatedAt: at(1) } },
      { 'entry:1': { text: 'Rain\nThen sun', updatedAt: at(2) } },
      { 'entry:1': { text: 'Thunder\nRain', city: 'Bonn', updatedAt: at(3) } },
      { 'entry:1': { text: 'Thunder\nRain\nThen sun', city: 'Bonn', updatedAt: at(3) } },
    ],
    [
      'two comments and a pin',
      'hush-journal-meta',
      { mon: { comments: {}, updatedAt: at(1) } },
      { mon: { comments: { a: { id: 'a', text: 'So true' } }, pinned: true, updatedAt: at(3) } },
      { mon: { comments: { b: { id: 'b', text: 'Was it?' } }, updatedAt: at(2) } },
      {
        mon: {
          comments: { a: { id: 'a', text: 'So true' }, b: { id: 'b', text: 'Was it?' } },
          pinned: true,
          updatedAt: at(3),
        },
      },
    ],
    [
      'an entry that one has deleted after the other has written more',
      'hush-journal-meta',
      { 'entry:1': { text: 'Rain', updatedAt: at(1) }, 'entry:2': { text: 'Snow', updatedAt: at(1) } },
      { 'entry:1': { deletedAt: at(3), updatedAt: at(3) }, 'entry:2': { deletedAt: at(3), updatedAt: at(3) } },
      {
        'entry:1': { text: 'Rain\nSun', updatedAt: at(2) },
        'entry:2': { text: 'Snow', liked: true, updatedAt: at(2) },
      },
      {
        'entry:1': { text: 'Rain\nSun', updatedAt: at(3).replace('.000', '.001') },
        'entry:2': { deletedAt: at(3), updatedAt: at(3) },
      },
    ],
    [
      'a look back on which both have never agreed',
      'hush-period-notes',
      undefined,
      { '2025-03': { text: 'A good month\nSwam', updatedAt: at(1) } },
      { '2025-03': { text: 'A good month\nRead', updatedAt: at(2) } },
      { '2025-03': { text: 'A good month\nSwam\n\nRead', updatedAt: at(2) } },
    ],
  ])('joins what was written into a diary: %s', (_, key, agreed, own, theirs, merged) => {
    // Null stands for two sides that have never agreed: lines which both have are kept once, and
    // the differing ones follow each other.
    const options = { agreed: agreed ? texts({ [key]: agreed }) : null }
    expect(merge({ [key]: own }, { [key]: theirs }, options)).toEqual({ [key]: merged })
    // Both devices merge for themselves, each with its own copy first, so swapping the sides must
    // give the same text.
    expect(merge({ [key]: theirs }, { [key]: own }, options)).toEqual({ [key]: merged })
    expect(merge({ [key]: own }, { [key]: theirs }, { preserveProfile: true })).not.toEqual({ [key]: merged })
  })

  // The steps show each kind of change: pack was removed by one side and book by the other, so
  // both go, while pay and ask were added and both stay. The new title is the price of the rule:
  // Trip! stands in the earlier copy and gives way to Trip.
  it('joins notes and steps of a task that one has moved, and keeps of all else the later copy', () => {
    const step = (id: string) => ({ id, title: id })
    const before = task('a', 1, { title: 'Trip', notes: 'Tent', subtasks: [step('pack'), step('book')] })
    const own = {
      ...before,
      ...task('a', 2),
      title: 'Trip!',
      notes: 'Tent\nMap',
      subtasks: [step('pack'), step('pay')],
    }
    const theirs = { ...before, ...task('a', 3), notes: 'Big tent', subtasks: [step('book'), step('ask')] }
    const merged = {
      ...theirs,
      notes: 'Big tent\nMap',
      subtasks: [step('ask'), step('pay')],
      lastModified: at(3).replace('.000', '.001'),
    }
    // Each side also carries the list that the task is not in, as an empty one. The later copy
    // lies in the inbox, so that is where the joined task goes.
    const sides = [
      { [day]: [own], [inbox]: [] },
      { [day]: [], [inbox]: [theirs] },
    ] as const
    const agreed = texts({ [day]: [before], [inbox]: [] })
    expect(merge(...sides, { agreed })).toEqual({ [day]: [], [inbox]: [merged] })
    expect(merge(...sides, { preserveProfile: true })).toEqual({ [day]: [], [inbox]: [theirs] })
  })

  // The single task has another id than the series, swim instead of daily; madeOf is what connects
  // them. The note typed at minute 2 has to move over to swim, although the series itself was
  // deleted at minute 3.
  it('keeps what was typed into a series that the other device has made a single task again', () => {
    const series = task('daily', 1, { title: 'Swim', madeOf: { id: 'swim' } })
    const own = { [day]: [task('swim', 3)], [repeated]: [], [deleted]: { daily: at(3) } }
    const theirs = { [day]: [], [repeated]: [{ ...series, ...task('daily', 2), notes: 'Towel' }] }
    const merged = merge(own, theirs, { agreed: texts({ [day]: [], [repeated]: [series] }) })
    expect(merged).toMatchObject({ [day]: [{ id: 'swim', notes: 'Towel' }], [repeated]: [] })
  })

  // Marks each given field as set by an event at minute 3, whatever the stamp of the record around
  // it says.
  const byEvent = (fields: object) => ({
    ...fields,
    _eventFields: Object.fromEntries(Object.keys(fields).map(name => [name, `${at(3)}-1f00ab`])),
  })
  it.each<[string, SyncedKey, 'lastModified' | 'updatedAt']>([
    ['a task', day, 'lastModified'],
    ['a task of the inbox', inbox, 'lastModified'],
    ['a task in the bin', bin, 'lastModified'],
    ['a series', repeated, 'lastModified'],
    ['a goal', 'dar-adarave-goals', 'updatedAt'],
  ])('leaves %s what an event has set after an edit elsewhere, and not what was taken back since', (_, key, stamp) => {
    // The event falls between the edits. The edit of minute 2 keeps its title but gets the
    // completed status of minute 3; the copies of minute 4 are later than the event, so their
    // active status holds, with or without the marks.
    const record = (minute: number, more: object) => ({ id: 'a', [stamp]: at(minute), ...more })
    const heard = record(1, byEvent({ status: 'completed' }))
    const edited = record(2, { title: 'Renamed', status: 'active' })
    const reopened = record(4, { ...byEvent({ status: 'completed' }), status: 'active' })
    const editedLater = record(4, { status: 'active' })
    for (const options of [{}, { agreed: texts({ [key]: [record(0, {})] }) }, { preserveProfile: true }]) {
      const merged = (one: object, other: object) => merge({ [key]: [one] }, { [key]: [other] }, options)[key]
      // One result for each order of the sides, put into one list: two equal entries show that the
      // order does not matter and that no record was doubled.
      const bothWays = (one: object, other: object) => [...merged(one, other), ...merged(other, one)]
      const whole = { ...edited, ...byEvent({ status: 'completed' }) }
      expect(bothWays(heard, edited)).toEqual([whole, whole])
      expect(bothWays(heard, reopened)).toEqual([reopened, reopened])
      expect(bothWays(heard, editedLater)).toEqual([editedLater, editedLater])
    }
  })

  // In the incoming copy createdAt equals lastModified, so nobody has touched it since it was
  // made. Its stamp of minute 3 must not beat the edit of minute 2, or Goggles would turn back
  // into Towel.
  it('takes nothing from a task that the other device has only just made by itself', () => {
    const made = { id: 'moved-swim', notes: 'Towel', createdAt: at(1), lastModified: at(1) }
    const edited = { ...made, notes: 'Goggles', lastModified: at(2) }
    const madeLater = { ...made, createdAt: at(3), lastModified: at(3) }
    expect(merge({ [day]: [edited] }, { [day]: [madeLater] })).toEqual({ [day]: [edited] })
  })

  // The incoming profile has a stamp and the own one has none, yet the own one stays. The incoming
  // routines do not appear in the result at all.
  it("keeps the device's routine day and, at an import, its profile", () => {
    const own = { 'hush-profile': { nickname: 'Ann' } }
    const theirs = { 'hush-profile': { nickname: 'Bob', updatedAt: at(1) }, 'dar-adarave-today-routines': [task(1)] }
    expect(merge(own, theirs, { preserveProfile: true })).toEqual(own)
  })

  it('joins the routines and ticks of two devices that are on the same day, without what was removed', () => {
    // The date is added outside texts, as it is stored as plain text and not as JSON.
    const routineDay = (date: string, id: string, minute: number, more: Partial<Record<SyncedKey, unknown>> = {}) => ({
      ...texts({
        'dar-adarave-today-routines': [task('gone', 1), task(id, 1)],
        'dar-adarave-routine-completions': { [id]: '2025-03-04' },
        'dar-adarave-routine-completion-timestamps': { [id]: at(minute) },
        ...more,
      }),
      'dar-adarave-routines-date': date,
    })
    const own = routineDay('2025-03-04', 'tea', 2, { 'dar-adarave-removed-today-routine-ids': { gone: at(2) } })
    const merged = mergeSyncedPayloads(own, routineDay('2025-03-04', 'stretch', 3))
    // The values are compared as JSON texts, so the order counts too: the own routine comes first.
    // The removal at minute 2 is later than the stamp of gone, which both sides still list.
    expect(merged).toMatchObject(
      texts({
        'dar-adarave-today-routines': [task('tea', 1), task('stretch', 1)],
        'dar-adarave-routine-completions': { tea: '2025-03-04', stretch: '2025-03-04' },
      }),
    )
    // With another date on the other side, nothing of its routines or ticks comes in, even though
    // its tick carries the later stamp.
    expect(mergeSyncedPayloads(own, routineDay('2025-03-03', 'stretch', 3))).toEqual(own)
  })

  // Deleted chips are told through an option and not in a payload. The chip gone has a stamp of
  // minute 1 and was deleted at minute 2, so it stays away.
  it('joins routine chips without bringing back deleted ones', () => {
    const key = 'dar-adarave-routine-definitions'
    const merged = merge(
      { [key]: { monday: [task('walk', 1)] } },
      { [key]: { monday: [task('swim', 1), task('gone', 1)], sunday: [task('rest', 1)] } },
      { deletedRoutineChipIds: { gone: at(2) } },
    )
    expect(merged[key]).toEqual({ monday: [task('walk', 1), task('swim', 1)], sunday: [task('rest', 1)] })
  })

  // Its lastModified is at minute 0, so the rows below turn on deletedAt.
  const inBin = (id: number, minute: number) => task(id, 0, { deletedAt: at(minute) })
  // Ties are settled here: at equal stamps the bin beats the day, a deletion beats the task, and
  // the day beats the inbox. Task 2 has no stamp and goes even with a deletion at minute 0. A list
  // that loses its task stays as an empty one, and the record of a deletion stays even where the
  // task survives it.
  it.each([
    [
      'moved to the inbox later',
      { [day]: [task(1, 1)] },
      { [inbox]: [task(1, 2)] },
      { [day]: [], [inbox]: [task(1, 2)] },
    ],
    [
      'moved at the same time',
      { [inbox]: [task(1, 1)] },
      { [day]: [task(1, 1)] },
      { [inbox]: [], [day]: [task(1, 1)] },
    ],
    ['put into the bin', { [day]: [task(1, 2)] }, { [bin]: [inBin(1, 2)] }, { [day]: [], [bin]: [inBin(1, 2)] }],
    ['restored from the bin', { [day]: [task(1, 3)] }, { [bin]: [inBin(1, 2)] }, { [day]: [task(1, 3)], [bin]: [] }],
    [
      'deleted',
      { [day]: [task(1, 2), task(2)] },
      { [deleted]: { 1: at(2), 2: at(0) } },
      { [day]: [], [deleted]: { 1: at(2), 2: at(0) } },
    ],
    [
      'changed after its deletion',
      { [day]: [task(1, 3)] },
      { [deleted]: { 1: at(2) } },
      { [day]: [task(1, 3)], [deleted]: { 1: at(2) } },
    ],
  ])('leaves a task in one place at most: %s', (_, own, theirs, merged) => {
    expect(merge(own, theirs)).toEqual(merged)
  })

  it('drops deleted series and frames, but lets a file bring them back', () => {
    const own = { [deleted]: { series: at(2) }, 'dar-adarave-deleted-frame-ids': { frame: at(2) } }
    const theirs = { 'dar-adarave-recurring-tasks': [task('series', 1)], 'dar-adarave-gtd-frames': [task('frame', 1)] }
    expect(merge(own, theirs)).toEqual({ ...own, 'dar-adarave-recurring-tasks': [], 'dar-adarave-gtd-frames': [] })
    // The deletions are still in the result beside what the file has brought back.
    expect(merge(own, theirs, { preserveProfile: true })).toEqual({ ...own, ...theirs })
  })

  // The stamps of the deletions decide for each task: gone, of minute 1, is older than its
  // deletion at minute 2, while undone was changed at minute 3 and returns.
  it('leaves a bin empty that one device has emptied, unless that was undone', () => {
    const emptied = { [bin]: [], [deleted]: { gone: at(2), undone: at(2) } }
    expect(merge(emptied, { [bin]: [task('gone', 1), task('undone', 3)] })[bin]).toEqual([task('undone', 3)])
  })

  it('leaves the exact texts of what the other side lacks, and fails on one that it cannot read', () => {
    // The space inside the brackets would vanish if the text were parsed and written again.
    expect(mergeSyncedPayloads({ [day]: '[ ]' }, { [inbox]: '[ ]' })).toEqual({ [day]: '[ ]', [inbox]: '[ ]' })
    expect(() => mergeSyncedPayloads({ [day]: '[{' }, { [day]: '[]' })).toThrow()
  })
})
