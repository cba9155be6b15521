/*
 * Runs mergeSyncData on small pairs of local and shared data, and checks the merged data together
 * with the two flags that say which side has to change. The table has one rule per row; the blocks
 * after it need options of their own, such as the boundary, the bases of notes or the retention.
 * Where both devices must come to the same, the pair is merged in both directions, and some
 * results are merged with themselves to show that nothing is left to change. Times are fixed, and
 * `now` is passed in.
 */
import { describe, expect, it } from 'vitest'
import { type MergeOptions, mergeSyncData } from './mergeSyncData'
import type { SyncData } from './syncData'

/**
 * 15:00 UTC on 10 March 2026. The stamps made by `at` lie about six hours earlier on the same day,
 * so they are later than the boundary of one day ago that `merge` sets by default.
 */
const now = Date.UTC(2026, 2, 10, 15)
const at = (minute: number) => new Date(Date.UTC(2026, 2, 10, 9, minute)).toISOString()
/**
 * A negative number gives a stamp in the future, which stands for a device whose clock is fast.
 */
const daysAgo = (days: number) => new Date(now - days * 86_400_000).toISOString()
/**
 * `more` is spread last, so it can also replace the id or the stamp.
 */
const task = (id: string, minute: number, more: object = {}) => ({ id, lastModified: at(minute), ...more })

/**
 * Merges as a device that had its last round a day ago, unless the options say otherwise;
 * `boundary: null` makes it the first sync. The flags become one string: 'local' if the planner
 * has to take the data, 'remote' if the shared copy has to be written, both words for both, and an
 * empty string if neither has anything to do.
 */
function merge(local: SyncData, remote: SyncData, options: Partial<MergeOptions> = {}) {
  const { data, localChanged, remoteChanged } = mergeSyncData(local, remote, { now, boundary: daysAgo(1), ...options })
  return { data, changed: `${localChanged ? 'local ' : ''}${remoteChanged ? 'remote' : ''}`.trim() }
}

/**
 * `merged` needs to name only the keys that matter to the row, while `changed` has to match in
 * full.
 */
type Case = [what: string, local: SyncData, remote: SyncData, merged: SyncData, changed: string]

/**
 * The stamp decides whether an empty value counts. An empty address with a later stamp was cleared
 * knowingly and wins; an empty one without a stamp was never set, so the address of the other side
 * stays. A stamped value also wins over one without a stamp.
 */
const settings = (value: unknown, stamp: string | null) => ({ syncUrl: value, syncUrlUpdatedAt: stamp })
/**
 * Each date has a stamp for its last tick or untick, apart from the stamp of the series. With 8
 * and 9 March ticked here, the 9th at minute 1, and the 9th unticked there at minute 2, only the
 * 8th remains: it has no stamp on either side, so its tick counts.
 */
const ticked = (dates: string[], stamps: object = {}) => ({
  recurringTasks: [task('s', 1, { completedDates: dates, completedDatesTimestamps: stamps })],
})
/**
 * `minute` stamps the record, `exceptionStamps` each date. A stamp without an exception means that
 * the day was put back: if 11 March has a title from minute 0 on one side and just a stamp of
 * minute 3 on the other, the title goes, while the exceptions of the 9th and the 10th are kept
 * from either side.
 */
const days = (exceptions: object, exceptionStamps: object, minute = 1) =>
  task('s', minute, { exceptions, exceptionStamps })
/**
 * Projects are stamped with `updatedAt` in place of `lastModified`. The title follows the later
 * stamp, but the completions of both sides are united: 9 March from the older copy and 2 March
 * from the newer one give both dates, in order of time.
 */
const project = (minute: number, title: string, dates: string[]) => {
  const hyperzelvo = { enabled: true, completions: dates.map(date => ({ date })) }
  return { id: 'p', title, updatedAt: at(minute), hyperzelvo }
}
/**
 * A task that came out of the vault, and so the sort that is meant to go when its id stands in
 * `deletedObsidianKeys` with a stamp that is not earlier than its own.
 */
const inVault = (id: string, minute: number, more: object = {}) =>
  task(id, minute, { importSource: 'obsidian', ...more })
/**
 * The task itself keeps the stamp of minute 0, so just `deletedAt` can tell when it went into the
 * bin. At minute 1 it ties with a copy in the day list that was changed at minute 1, and the bin
 * wins.
 */
const inBin = (minute: number) => task('a', 0, { deletedAt: at(minute) })
/**
 * Gives both sides all three lists, as a task may stand in one list here and in another there. An
 * empty list in an expectation is a check of its own: toMatchObject compares the length of arrays,
 * so a copy left behind in the old list fails the test.
 */
const places = (data: SyncData): SyncData => ({ tasks: [], unscheduledTasks: [], recycleBin: [], ...data })

// Equal stamps are settled differently by kind of data. A task keeps the own copy, and neither
// side has to change. A frame, a switch and an address must come out the same on every device: the
// frame labelled B stays over A, the switch that is on wins, and so does the greater address,
// which the side with the other value then has to take.
describe('mergeSyncData', () => {
  // In the row about lines gone from the vault, `a`, `b` and `c` were all deleted there at minute
  // 2. Task `a` has the same stamp and no words of its own, so it vanishes. Task `b`, from minute
  // 1, has typed notes and goes to the recycle bin, stamped with the deletion. Task `c` was
  // changed at minute 3, after the deletion, and stays. Task `d` has no deletion at all.
  it.each<Case>([
    [
      'the later copy of a task',
      { tasks: [task('a', 1)] },
      { tasks: [task('a', 2)] },
      { tasks: [task('a', 2)] },
      'local',
    ],
    [
      'the own copy of a task that was changed at once',
      { tasks: [task('a', 1, { title: 'mine' })] },
      { tasks: [task('a', 1, { title: 'theirs' })] },
      { tasks: [task('a', 1, { title: 'mine' })] },
      '',
    ],
    [
      'the later copy of a task, with what a later event has set in the other',
      { tasks: [task('a', 2, { notes: 'typed' })] },
      { tasks: [task('a', 1, { title: 'sent', _eventFields: { title: `${at(3)}-1f00ab` } })] },
      { tasks: [task('a', 2, { notes: 'typed', title: 'sent', _eventFields: { title: `${at(3)}-1f00ab` } })] },
      'local remote',
    ],
    [
      'old deletions only of what Todoist would bring again',
      { deletedTaskIds: { a: daysAgo(100), 'todoist:7:a': daysAgo(100) } },
      { deletedTaskIds: { a: daysAgo(100), 'todoist:7:a': daysAgo(100) } },
      { deletedTaskIds: { 'todoist:7:a': daysAgo(100) } },
      '',
    ],
    [
      'no task that was deleted here',
      { tasks: [], deletedTaskIds: { a: at(2) } },
      { tasks: [task('a', 1)], deletedTaskIds: {} },
      { tasks: [], deletedTaskIds: { a: at(2) } },
      'remote',
    ],
    [
      'no task whose line has gone from the vault, but its words in the bin',
      places({ deletedObsidianKeys: { a: at(2), b: at(2), c: at(2) } }),
      places({
        deletedObsidianKeys: {},
        tasks: [inVault('a', 2), inVault('b', 1, { notes: 'typed' }), inVault('c', 3), task('d', 1)],
      }),
      places({
        deletedObsidianKeys: { a: at(2), b: at(2), c: at(2) },
        tasks: [inVault('c', 3), task('d', 1)],
        recycleBin: [inVault('b', 2, { notes: 'typed', deletedAt: at(2), _deletedFrom: 'calendar' })],
      }),
      'local remote',
    ],
    [
      'no note that has gone from the vault, but one with words of a phone',
      { dailyNotes: {}, deletedObsidianKeys: { '2026-03-01': at(2), '2026-03-02': at(2) } },
      {
        dailyNotes: {
          '2026-03-01': { text: 'read', lastModified: at(1), fromObsidian: true },
          '2026-03-02': { text: 'typed', lastModified: at(1) },
        },
        deletedObsidianKeys: {},
      },
      {
        dailyNotes: {
          '2026-03-01': { text: '', lastModified: at(2), deleted: true, fromObsidian: true },
          '2026-03-02': { text: 'typed', lastModified: at(1) },
        },
        deletedObsidianKeys: { '2026-03-01': at(2), '2026-03-02': at(2) },
      },
      'local remote',
    ],
    [
      'a task in the list to which it was moved last',
      places({ tasks: [task('a', 1)] }),
      places({ unscheduledTasks: [task('a', 2)] }),
      places({ unscheduledTasks: [task('a', 2)] }),
      'local remote',
    ],
    [
      'a task that was moved at once in the day list',
      places({ unscheduledTasks: [task('a', 1)] }),
      places({ tasks: [task('a', 1)] }),
      places({ tasks: [task('a', 1)] }),
      'local remote',
    ],
    [
      'a task in the bin that was put there at the time of its last change',
      places({ tasks: [task('a', 1)] }),
      places({ recycleBin: [inBin(1)] }),
      places({ recycleBin: [inBin(1)] }),
      'local remote',
    ],
    [
      'the order that was given to the inbox last, with new tasks behind',
      { unscheduledTasks: [task('new', 1), task('a', 1), task('b', 1)], unscheduledOrderTimestamp: null },
      { unscheduledTasks: [task('b', 1), task('a', 1)], unscheduledOrderTimestamp: at(1) },
      { unscheduledTasks: [task('b', 1), task('a', 1), task('new', 1)] },
      'local remote',
    ],
    [
      'both ticks of a series, also when it was changed at once',
      ticked(['2026-03-09'], { '2026-03-09': at(1) }),
      ticked(['2026-03-10'], { '2026-03-10': at(1) }),
      ticked(['2026-03-09', '2026-03-10'], { '2026-03-09': at(1), '2026-03-10': at(1) }),
      'local remote',
    ],
    [
      'what was last done with a date; without stamps, its tick',
      ticked(['2026-03-08', '2026-03-09'], { '2026-03-09': at(1) }),
      ticked([], { '2026-03-09': at(2) }),
      ticked(['2026-03-08'], { '2026-03-09': at(2) }),
      'local remote',
    ],
    [
      'the days of a series that either side has changed on their own, one of them back',
      {
        recurringTasks: [
          days(
            { '2026-03-09': { skipped: true }, '2026-03-11': { title: 'Run' } },
            { '2026-03-09': at(1), '2026-03-11': at(0) },
          ),
        ],
      },
      { recurringTasks: [days({ '2026-03-10': { deleted: true } }, { '2026-03-10': at(2), '2026-03-11': at(3) }, 3)] },
      {
        recurringTasks: [
          days(
            { '2026-03-09': { skipped: true }, '2026-03-10': { deleted: true } },
            { '2026-03-09': at(1), '2026-03-10': at(2), '2026-03-11': at(3) },
            3,
          ),
        ],
      },
      'local remote',
    ],
    [
      'the sessions of a project that are done on either side',
      { projects: [project(1, 'Old', ['2026-03-09'])] },
      { projects: [project(2, 'New', ['2026-03-02'])] },
      { projects: [project(2, 'New', ['2026-03-02', '2026-03-09'])] },
      'local remote',
    ],
    [
      'what was changed in the sessions of a project, also for single dates, before the other side has renamed it',
      {
        projects: [
          {
            ...project(1, 'Old', []),
            hyperzelvo: { enabled: true, scheduledTime: '10:00', scheduledTimeOverrides: { '2026-03-09': '12:00' } },
            exceptionStamps: { '2026-03-09': at(1) },
            ruleChangedAt: at(1),
          },
        ],
      },
      {
        projects: [
          {
            ...project(3, 'New', []),
            hyperzelvo: { enabled: true, scheduledTime: '08:00', skippedDates: ['2026-03-16'] },
            exceptionStamps: { '2026-03-16': at(2) },
          },
        ],
      },
      {
        projects: [
          {
            ...project(3, 'New', []),
            hyperzelvo: {
              enabled: true,
              scheduledTime: '10:00',
              scheduledTimeOverrides: { '2026-03-09': '12:00' },
              scheduledDurationOverrides: {},
              skippedDates: ['2026-03-16'],
            },
            exceptionStamps: { '2026-03-09': at(1), '2026-03-16': at(2) },
            ruleChangedAt: at(1),
          },
        ],
      },
      'local remote',
    ],
    [
      'the same copy of a frame on both sides when it was changed at once',
      { gtdFrames: [task('f', 1, { label: 'B' })] },
      { gtdFrames: [task('f', 1, { label: 'A' })] },
      { gtdFrames: [task('f', 1, { label: 'B' })] },
      'remote',
    ],
    [
      'the dates of a frame that either side has changed on their own',
      { gtdFrames: [days({ '2026-03-09': { deleted: true } }, { '2026-03-09': at(1) })] },
      { gtdFrames: [days({ '2026-03-10': { start: '10:00' } }, { '2026-03-10': at(2) }, 2)] },
      {
        gtdFrames: [
          days(
            { '2026-03-09': { deleted: true }, '2026-03-10': { start: '10:00' } },
            { '2026-03-09': at(1), '2026-03-10': at(2) },
            2,
          ),
        ],
      },
      'local remote',
    ],
    [
      'the later import of health data, whatever was changed in the habit',
      { habits: [task('h', 2, { lastAutoSync: { deviceId: 'a', timestamp: at(3) } })] },
      { habits: [task('h', 1, { lastAutoSync: { deviceId: 'b', timestamp: at(4) } })] },
      { habits: [task('h', 2, { lastAutoSync: { deviceId: 'b', timestamp: at(4) } })] },
      'local remote',
    ],
    [
      'what either side has changed beside records with null in place of a list or map',
      {
        recurringTasks: [{ ...days({}, {}), exceptionStamps: null }],
        projects: [{ ...project(1, 'Old', []), hyperzelvo: { completions: [{ date: '2026-03-09' }] } }],
        completedTaskUids: ['a'],
        completedTaskUidTimestamps: null,
      },
      {
        recurringTasks: [days({ '2026-03-10': { deleted: true } }, { '2026-03-10': at(2) }, 0)],
        projects: [
          {
            ...project(2, 'New', []),
            hyperzelvo: { completions: [{ date: '2026-03-02', assignedUserSyncIds: null }] },
          },
        ],
        completedTaskUids: ['b'],
        completedTaskUidTimestamps: { b: at(1) },
      },
      {
        recurringTasks: [days({ '2026-03-10': { deleted: true } }, { '2026-03-10': at(2) }, 1)],
        projects: [{ title: 'New', hyperzelvo: { completions: [{ date: '2026-03-02' }, { date: '2026-03-09' }] } }],
        completedTaskUids: ['a', 'b'],
      },
      'local remote',
    ],
    [
      'an address that was cleared knowingly',
      settings('https://example.org', at(1)),
      settings('', at(2)),
      settings('', at(2)),
      'local',
    ],
    [
      'a new address in place of the shared one',
      settings('https://new.example', at(2)),
      settings('https://old.example', null),
      settings('https://new.example', at(2)),
      'remote',
    ],
    [
      'an address that another device never had',
      settings('https://example.org', null),
      settings('', null),
      settings('https://example.org', null),
      'remote',
    ],
    [
      'the shared value of a switch without stamps',
      { habitsEnabled: true, habitsEnabledUpdatedAt: null },
      { habitsEnabled: false, habitsEnabledUpdatedAt: null },
      { habitsEnabled: false },
      'local',
    ],
    [
      'the switch that is on, of two that were set at the same moment',
      { habitsEnabled: true, habitsEnabledUpdatedAt: at(1) },
      { habitsEnabled: false, habitsEnabledUpdatedAt: at(1) },
      { habitsEnabled: true },
      'remote',
    ],
    [
      'the greater of two addresses that were set at the same moment',
      settings('https://b.example', at(1)),
      settings('https://a.example', at(1)),
      settings('https://b.example', at(1)),
      'remote',
    ],
    [
      "each household member's own settings",
      { multiUserEnabled: true, habitsEnabled: true, habitsEnabledUpdatedAt: at(1), weatherZip: '1' },
      { multiUserEnabled: true, habitsEnabled: false, habitsEnabledUpdatedAt: at(2), weatherZip: '2' },
      { multiUserEnabled: true, habitsEnabled: true, habitsEnabledUpdatedAt: at(1), weatherZip: '1' },
      '',
    ],
    [
      'the later word on whether several people share the planner',
      { multiUserEnabled: false, multiUserEnabledUpdatedAt: at(1) },
      { multiUserEnabled: true, multiUserEnabledUpdatedAt: at(2) },
      { multiUserEnabled: true, multiUserEnabledUpdatedAt: at(2) },
      'local',
    ],
    ['what only a newer version knows', { tasks: [] }, { tasks: [], moods: [1] }, { tasks: [], moods: [1] }, ''],
    [
      'the routines of the later day, which no device of an earlier one takes',
      { routinesDate: '2026-03-09', todayRoutines: [task('old', 1)] },
      { routinesDate: '2026-03-10', todayRoutines: [task('new', 1)] },
      { routinesDate: '2026-03-10', todayRoutines: [task('new', 1)] },
      '',
    ],
    [
      'no routine that was deleted after it had once been taken from the day',
      { todayRoutines: [task('a', 2)], deletedRoutineChipIds: { a: at(3) }, removedTodayRoutineIds: {} },
      { todayRoutines: [task('a', 2)], deletedRoutineChipIds: {}, removedTodayRoutineIds: { a: at(1) } },
      { todayRoutines: [], deletedRoutineChipIds: { a: at(3) }, removedTodayRoutineIds: { a: at(1) } },
      'local remote',
    ],
    [
      'completed calendar items of both, without old ones',
      { completedTaskUids: ['a', 'b::2026-03-01'] },
      { completedTaskUids: ['a', 'c', 'd::2025-11-01'] },
      { completedTaskUids: ['a', 'b::2026-03-01', 'c'] },
      'local remote',
    ],
    [
      'a calendar item open that was reopened later than it was ticked, or when nobody knows when that was',
      { completedTaskUids: ['a', 'b', 'c'], completedTaskUidTimestamps: { a: at(1), c: at(3) } },
      { completedTaskUids: [], completedTaskUidTimestamps: { a: at(2), b: at(2), c: at(2), 'd::2025-01-01': at(2) } },
      { completedTaskUids: ['c'], completedTaskUidTimestamps: { a: at(2), b: at(2), c: at(3) } },
      'local remote',
    ],
  ])('keeps %s', (_, local, remote, merged, changed) => {
    // For calendar items, a tick and a reopening are compared by stamp. Item `a`, ticked at minute
    // 1 and reopened at 2, is open; `c`, ticked at 3 and reopened at 2, is done. Item `b` is
    // ticked without a stamp, so the stamped reopening wins.
    const result = merge(local, remote)
    expect(result.data).toMatchObject(merged)
    // In a shared household the settings of the two sides may differ and still ask for no change,
    // since each device keeps its own. `multiUserEnabled` itself is merged by stamp, as it holds
    // for the file as a whole.
    expect(result.changed).toBe(changed)
  })

  // The date behind the colons gives the age. On 10 March 2026 the milk is 129 days old and the
  // post more than six years: 30 days forget both, 365 keep the milk, and 0 sets no limit.
  it.each([
    ['after a month', 30, []],
    ['after a year', 365, ['milk::2025-11-01']],
    ['never', 0, ['milk::2025-11-01', 'post::2020-01-01']],
  ])('forgets ticks of calendar to-dos %s', (_, retentionDays, kept) => {
    const ticks = { completedTaskUids: ['milk::2025-11-01', 'post::2020-01-01'] }
    // Both sides are pruned before they are compared, so forgetting alone gives neither of them a
    // reason to write.
    expect(merge(ticks, ticks, { retentionDays })).toMatchObject({ data: { completedTaskUids: kept }, changed: '' })
  })

  describe('what only this device has', () => {
    const old = { id: 'old', lastModified: daysAgo(100) }
    // The shared copy lacks the old task and says that deletions from before 60 days ago may have
    // been forgotten. So it can't tell by itself whether the task was deleted or has yet to
    // arrive.
    const remote = { tasks: [], tombstonePrunedBefore: daysAgo(60) }
    // The boundary, less one day for a clock that was set back, has to lie before both the fence
    // counted from `now` and `tombstonePrunedBefore`. With 90 days it becomes 91, which is before
    // 60, so the task from 100 days ago counts as deleted elsewhere. With 30 days it becomes 31,
    // and the task stays. A prune date 300 days ahead changes nothing, as the own fence still
    // holds.
    it.each([
      ['stays at the first sync', null, remote, ['old', 'new']],
      ['stays while deletions are still known', daysAgo(30), remote, ['old', 'new']],
      ['was deleted elsewhere when it was shared before they were forgotten', daysAgo(90), remote, ['new']],
      [
        'stays whatever a device with a fast clock has forgotten',
        daysAgo(30),
        { ...remote, tombstonePrunedBefore: daysAgo(-300) },
        ['old', 'new'],
      ],
    ])('%s', (_, boundary, others, ids) => {
      const { data } = merge({ tasks: [old, task('new', 1)] }, others, { boundary })
      expect((data.tasks as { id: string }[]).map(({ id }) => id)).toEqual(ids)
    })
  })

  describe('a note that was written on two devices', () => {
    const note = (text: string, minute: number) => ({ dailyNotes: { mon: { text, lastModified: at(minute) } } })
    const textOf = (data: SyncData) => (data.dailyNotes as { mon: { text: string } }).mon.text

    // Against the base `milk`, one side has added `eggs` below and the other `bread` above, so the
    // shared line stands once between the two. At the first sync there is no base, and the line
    // that both have in common does the same job.
    it.each<[string, string, string, Partial<MergeOptions>, string]>([
      ['keeps the words of both', 'milk\neggs', 'bread\nmilk', { noteBases: { mon: ['milk'] } }, 'bread\nmilk\neggs'],
      ['keeps them at the first sync', 'milk\neggs', 'bread\nmilk', { boundary: null }, 'bread\nmilk\neggs'],
    ])('%s, whichever device merges', (_, later, earlier, options, text) => {
      const { dailyNotes } = merge(note(later, 2), note(earlier, 1), options).data
      expect(textOf({ dailyNotes })).toBe(text)
      // Compares the whole note with its stamp, not just the text: a difference between the
      // devices would make them rewrite the shared copy in turn.
      expect(merge(note(earlier, 1), note(later, 2), options).data.dailyNotes).toEqual(dailyNotes)
    })

    it('is the new one when nothing was written here', () => {
      // There is no base for the day, and the own note is the older one, so it is replaced and not
      // joined.
      expect(textOf(merge(note('milk', 1), note('bread', 2)).data)).toBe('bread')
    })

    it('loses nothing to a file that was begun anew by somebody else', () => {
      // Again without a base, but here the own note is the later one. It may hold words that
      // nobody else has, so both texts are kept, the earlier first, with a blank line between
      // them.
      expect(textOf(merge(note('milk', 2), note('bread', 1)).data)).toBe('bread\n\nmilk')
    })

    it('takes no line twice when it was sent, and its answer got lost', () => {
      // Two texts may be the last common one: the empty day, or `milk`, which was sent without an
      // answer. The shared note contains `milk`, so it did arrive; measured against the empty day,
      // that line would look new on both sides.
      const noteBases = { mon: ['', 'milk'] }
      expect(textOf(merge(note('milk\neggs', 3), note('milk\nbread', 2), { noteBases }).data)).toBe(
        'milk\nbread\n\neggs',
      )
    })
  })

  // A deletion from 70 days ago is old enough to be dropped when both sides have it. If the shared
  // copy still holds the goal, last changed 80 days ago, the deletion is needed once more. That is
  // why mergeSyncData hands mergeDeletions the data from before the pruning.
  it('neither takes nor puts back old deletions that both know, but spreads one by which a record goes', () => {
    const deleted = { deletedGoalIds: { gone: daysAgo(70) } }
    const goal = { id: 'gone', updatedAt: daysAgo(80) }
    expect(merge({ ...deleted, goals: [] }, { ...deleted, goals: [] })).toMatchObject({
      data: { deletedGoalIds: {} },
      changed: '',
    })
    expect(merge({ ...deleted, goals: [] }, { deletedGoalIds: {}, goals: [goal] })).toMatchObject({
      data: { ...deleted, goals: [] },
      changed: 'remote',
    })
  })
})

it.each([
  ['deleted', { goals: [], deletedGoalIds: { g: at(2) } }],
  ['archived', { goals: [{ id: 'g', updatedAt: at(2), status: 'archived' }], deletedGoalIds: {} }],
])('frees a project that was changed on one device while its goal was %s on another', (_, elsewhere) => {
  const plan = { id: 'p', title: 'Garden', updatedAt: at(3) }
  // This copy of the project is the later one, minute 3 against 2, so it wins together with its
  // link to the goal. The link has to be removed after the merge, when the fate of the goal is
  // known from the other side.
  const changed = { goals: [{ id: 'g', updatedAt: at(1) }], projects: [{ ...plan, goalId: 'g' }], deletedGoalIds: {} }
  const freed = { ...elsewhere, projects: [{ ...plan, updatedAt: at(2) }] }
  for (const [own, theirs] of [
    [changed, freed],
    [freed, changed],
  ] as const) {
    const { data, changed } = merge(own, theirs)
    // The project keeps the stamp of minute 3 although its link was taken away. Both sides have to
    // change: neither held this project without the link.
    expect({ projects: data.projects, changed }).toEqual({ projects: [plan], changed: 'local remote' })
    expect(merge(data, data).changed).toBe('')
  }
})

it.each([
  ['typed into', { tasks: [task('moved-a', 2, { createdAt: at(1), notes: 'Towel' })] }],
  ['moved to the inbox', { unscheduledTasks: [task('moved-a', 2, { createdAt: at(1), notes: 'Towel' })] }],
  ['deleted', { recycleBin: [task('moved-a', 2, { createdAt: at(1), deletedAt: at(2), notes: 'Towel' })] }],
])('keeps a task as it was %s before another device made the same one', (_, changed) => {
  // Both devices made a task with the same id. The later one is stamped 3 only because it was
  // created then, while the earlier was created at 1 and changed at 2. By the stamps alone the
  // untouched copy would win, and the notes, the move or the deletion would be lost.
  const [earlier, later] = [places(changed), places({ tasks: [task('moved-a', 3, { createdAt: at(3) })] })]
  for (const [own, theirs] of [
    [earlier, later],
    [later, earlier],
  ] as const) {
    const { data } = merge(own, theirs)
    // Expects one task with its notes in the list that the row names, and nothing in the other
    // two. For the deleted task that means a filled recycle bin and two empty lists.
    expect(data).toMatchObject(
      Object.fromEntries(Object.keys(earlier).map(key => [key, key in changed ? [{ notes: 'Towel' }] : []])),
    )
    // A device that still has its old copy must not undo the result when it merges again, from
    // whichever side it comes.
    for (const side of [own, theirs]) expect(merge(side, data).data).toEqual(data)
    expect(merge(data, data).changed).toBe('')
  }
})

it('keeps what was typed into a task before its new id was known', () => {
  const successor = inVault('z', 1, { title: 'Call' })
  const local = places({
    tasks: [inVault('a', 2, { title: 'Call', notes: 'Ask for Ann' })],
    deletedTaskIds: {},
    retiredTaskIds: {},
  })
  // Task `a` was retired at minute 30 in favour of `z`, while the other device had typed notes
  // into `a` at minute 2 without knowing that. The deletion alone would take the notes away with
  // the task; the named successor tells where they belong.
  const retiredTaskIds = { a: { retiredAt: at(30), successor: 'z' } }
  const remote = places({ tasks: [successor], deletedTaskIds: { a: at(30) }, retiredTaskIds })
  for (const [own, theirs] of [
    [local, remote],
    [remote, local],
  ] as const) {
    // Calls mergeSyncData without a boundary, so this is a first round, and no earlier words of
    // the tasks are known.
    const { data, localChanged, remoteChanged } = mergeSyncData(own, theirs, { now })
    expect(data.tasks).toMatchObject([{ id: 'z', notes: 'Ask for Ann' }])
    // One side lacks the notes in `z`, the other lacks `z` itself, so both have to change in
    // either direction.
    expect([localChanged, remoteChanged]).toEqual([true, true])
    expect(mergeSyncData(data, data, { now })).toMatchObject({ localChanged: false, remoteChanged: false })
  }
})
