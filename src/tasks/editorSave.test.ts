/*
 * Checks what the task lists become when the form is saved, mostly through `savedEdit` and at the
 * end through `newRecord`. The helper `edit` opens a task against the original lists, lays a
 * change over the form and saves it to lists that may differ by then. The cases thus tell apart
 * what the user has changed, what has come in meanwhile and what the form merely shows. They share
 * the fixtures below, which are copied and not altered, and refer to records by their position in
 * them. Plain tasks come first, then single days of a series, then new records.
 */
import { describe, expect, it } from 'vitest'
import { type EditedTask, newRecord, savedEdit } from './editorSave'
import { editingDraft } from './openers'
import { firstDraft, type NewTask, reduceDraft } from './quickEntry/draft'
import type { RecurringTask, Task, TaskLists, VisibilityTest } from './records'
import { expandRecurrence, recurringOccurrence } from './recurrence'

/**
 * Today is Wednesday, and `newId` shows up as the id of new records and as the `transitionId` of
 * changed ones.
 */
const context = { now: new Date(2026, 2, 11, 10), newId: 'new', selectedDate: '2026-03-11' }
const lastModified = '2026-03-11T12:00:00.000Z'
const planned: Task = {
  id: 'a',
  title: 'Lunch',
  date: '2026-03-12',
  startTime: '12:00',
  duration: 45,
  projectId: 'p',
  notes: 'Vegetarian',
  feedId: 'kept',
  lastModified,
}
const waiting: Task = { id: 'b', title: 'Read', priority: 2, deadline: '2026-03-20', bucketId: 'b2', lastModified }
/**
 * Repeats on Mondays from March 2. The 9th is done, and the 16th has an assignee of its own, so
 * these three days stand for a first, a completed and an exceptional day.
 */
const series: RecurringTask = {
  id: 'gym',
  title: 'Gym',
  startTime: '18:00',
  duration: 60,
  notes: 'Towel',
  assignedUserSyncIds: ['ana'],
  completedDates: ['2026-03-09'],
  exceptions: { '2026-03-16': { assignedUserSyncIds: ['ben'] } },
  recurrence: { type: 'weekly', startDate: '2026-03-02' },
}
const lists: TaskLists = { tasks: [planned], unscheduledTasks: [waiting], recycleBin: [], recurringTasks: [series] }
const empty: TaskLists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [] }

/**
 * `change` is what the user does in the form, `chosen` what is picked on the task itself, as the
 * assignees are, and `present` the lists at the time of saving.
 */
interface Edit {
  change?: Partial<NewTask>
  isInbox?: boolean
  chosen?: Partial<EditedTask>
  present?: TaskLists
  isVisibleForUser?: VisibilityTest
}

/** Opens a task, changes the form and saves it, to lists that may have changed meanwhile. */
function edit(task: Task, { change, isInbox = false, chosen, present = lists, isVisibleForUser }: Edit) {
  const form = editingDraft(task, isInbox, lists, context)
  // The untouched form and task go along, since `savedEdit` finds out by comparison what the user
  // has changed. A `change` equal to the opened value would not count as one.
  const opened = { form, task }
  const { changes, deletedId } = savedEdit(
    present,
    { ...form, ...change },
    { ...task, ...chosen },
    { ...context, opened, isVisibleForUser },
  )
  // Spreading `changes: null` adds nothing, so a save that writes nothing gives an object with
  // just an undefined `deletedId`, which `toEqual({})` accepts.
  return { deletedId, ...changes }
}

describe('a plain task', () => {
  it('is changed where it stands, and keeps what the form does not show', () => {
    const { tasks, unscheduledTasks } = edit(planned, { change: { title: 'Lunch with Ana', date: '2026-03-13' } })
    expect(tasks).toEqual([
      {
        ...planned,
        title: 'Lunch with Ana',
        date: '2026-03-13',
        transitionId: 'new',
      },
    ])
    // A list that the save does not touch is missing from the changes, instead of being returned
    // as it was.
    expect(unscheduledTasks).toBeUndefined()
  })

  it('keeps what has come to it while it was open, the hour and "All Day" as one', () => {
    const renamed = { ...planned, title: 'Brunch', duration: 90, startTime: '11:00' }
    const present = { ...lists, tasks: [renamed] }
    const save = (change: Partial<NewTask>) => edit(planned, { change, present }).tasks?.[0]
    expect(save({ date: '2026-03-13' })).toEqual({ ...renamed, date: '2026-03-13', transitionId: 'new' })
    // The present record starts at 11:00. Were "All Day" taken over without the hour, it would be
    // a whole-day task that still starts at 11:00, and not at 00:00.
    expect(save({ isAllDay: true })).toMatchObject({ title: 'Brunch', isAllDay: true, startTime: '00:00' })
    // A series is built from the whole form, not from the changed fields alone, so the form has to
    // be brought up to date with the present record first.
    const weekly = edit(planned, { change: { recurrence: { type: 'weekly' } }, present }).recurringTasks
    expect(weekly?.[1]).toMatchObject({ title: 'Brunch', duration: 90, startTime: '11:00' })
  })

  it('of a bucket has neither deadline nor priority', () => {
    // Both values are changed in the form and would normally be stored; the `bucketId` of the
    // present record overrides them.
    const { unscheduledTasks } = edit(waiting, { isInbox: true, change: { deadline: '2026-03-21', priority: 3 } })
    expect(unscheduledTasks?.[0]).toMatchObject({ bucketId: 'b2', deadline: null, priority: 0 })
  })

  it('moves between the lists with a stamp of its own', () => {
    // `keepUnscheduled` counts because this task has a project; without one it would stay on its
    // day.
    const unscheduled = edit(planned, { change: { keepUnscheduled: true } })
    expect(unscheduled.tasks).toEqual([])
    expect(unscheduled.unscheduledTasks?.[1]).toMatchObject({ id: 'a', date: null, notes: 'Vegetarian' })
    // Nothing is changed here. The task moves because it was opened outside the inbox's form,
    // which takes the selected day for it.
    const scheduled = edit(waiting, {})
    expect(scheduled.unscheduledTasks).toEqual([])
    expect(scheduled.tasks?.[1]).toMatchObject({ id: 'b', date: '2026-03-11', startTime: '10:00' })
    expect(scheduled.tasks?.[1]).not.toHaveProperty('bucketId')
    for (const moved of [unscheduled.unscheduledTasks?.[1], scheduled.tasks?.[1]]) {
      // One second after the record's own stamp, so that the moved record is newer than the one it
      // replaces.
      expect(moved?.lastModified).toBe('2026-03-11T12:00:01.000Z')
    }
  })

  it('that becomes a series takes its content along and leaves a tombstone', () => {
    const done = { ...planned, completed: true }
    const result = edit(done, { present: { ...lists, tasks: [done] }, change: { recurrence: { type: 'weekly' } } })
    expect(result).toMatchObject({ deletedId: 'a', tasks: [], unscheduledTasks: [waiting] })
    // A series has no `completed` of its own: the finished task becomes its first day, listed in
    // `completedDates`.
    expect(result.recurringTasks?.[1]).toMatchObject({
      id: 'new',
      notes: 'Vegetarian',
      completedDates: ['2026-03-12'],
      recurrence: { type: 'weekly', startDate: '2026-03-12' },
    })
  })

  it("of a sibling app stays the sibling's when it repeats, and when it no longer does", () => {
    const origin = { source_app: 'app.lifezelvo', source_entity_id: '7', _intentKey: 'key', _sent: { title: 'Lunch' } }
    const tasks = [{ ...planned, ...origin }]
    const weekly = edit(planned, { present: { ...lists, tasks }, change: { recurrence: { type: 'weekly' } } })
    expect(weekly.recurringTasks?.at(-1)).toMatchObject(origin)
    const present = { ...lists, recurringTasks: [{ ...series, ...origin, completedDates: [] }] }
    // Switching off on the first day leaves nothing of the series, so the remaining task takes
    // over its origin.
    const once = edit(recurringOccurrence(series, '2026-03-02'), { present, change: { recurrence: null } })
    expect(once.tasks?.at(-1)).toMatchObject(origin)
  })

  it('that has moved to the other list meanwhile is changed there', () => {
    const inInbox = { ...planned, date: null, startTime: null }
    const moved = { ...lists, tasks: [], unscheduledTasks: [inInbox] }
    // The task was opened with a date but now stands in the inbox. The form still holds March 12,
    // yet only the title is written; planning it again would undo the other move.
    const { unscheduledTasks, tasks } = edit(planned, { present: moved, change: { title: 'Brunch' } })
    expect([unscheduledTasks?.[0], tasks]).toMatchObject([{ title: 'Brunch', date: null }, undefined])
  })

  it.each([
    ['a day', planned, false, 'tasks', { title: 'Lunch', date: '2026-03-12', startTime: '12:00', notes: 'Vegetarian' }],
    ['the inbox', waiting, true, 'unscheduledTasks', { title: 'Read', priority: 2, deadline: '2026-03-20' }],
  ] as const)('that has gone becomes a whole new one for %s', (_, task, isInbox, list, expected) => {
    // Notes are not taken from the form but from the task as it was opened, since the lists no
    // longer hold it.
    const saved = edit(task, { isInbox, present: empty })[list]
    expect(saved).toMatchObject([{ ...expected, id: 'new', completed: false, subtasks: [] }])
  })
})

/**
 * The day belongs to Ben while the series belongs to Ana, which lets the cases below see whether
 * assignees land on the day or on the series.
 */
const monday = recurringOccurrence(series, '2026-03-16')

// The inbox task has to be opened as one: in the ordinary form, saving alone would give it a day.
it.each([
  ['a task', planned, false],
  ['an inbox task', waiting, true],
  ['a day of a series', monday, false],
])('%s is not written when nothing was changed', (_, task, isInbox) => {
  expect(edit(task, { isInbox })).toEqual({})
})

describe('one day of a series', () => {
  it('is changed alone, and nobody is assigned anew by that', () => {
    const [saved] = edit(monday, { change: { title: 'Gym and sauna' } }).recurringTasks ?? []
    expect(saved).toMatchObject({ title: 'Gym', assignedUserSyncIds: ['ana'], recurrence: series.recurrence })
    expect(saved?.exceptions?.['2026-03-16']).toMatchObject({ title: 'Gym and sauna', assignedUserSyncIds: ['ben'] })
  })

  it('follows a series that was renamed while it was open', () => {
    const present = { ...lists, recurringTasks: [{ ...series, title: 'Lift' }] }
    // Only the hour goes into the exception. With the old title stored there too, the day would go
    // on being called "Gym" after the series became "Lift".
    const [saved = series] = edit(monday, { change: { startTime: '17:00' }, present }).recurringTasks ?? []
    expect(recurringOccurrence(saved, '2026-03-16')).toMatchObject({ title: 'Lift', startTime: '17:00' })
  })

  it('takes nothing along that the user has left alone: another device may change it for that day', () => {
    const saved = (day: string, change: Partial<NewTask>, isVisibleForUser?: VisibilityTest) =>
      edit(recurringOccurrence(series, day), { change, isVisibleForUser }).recurringTasks?.[0]
    // The series is Ana's, so this test hides it and the save takes the path for somebody else's
    // series. Both paths must store the same exception.
    const ofBen: VisibilityTest = ({ assignedUserSyncIds }) => assignedUserSyncIds?.includes('ben') !== false
    for (const isVisible of [undefined, ofBen]) {
      expect(saved('2026-03-16', { title: 'Sauna' }, isVisible)?.exceptions).toEqual({
        '2026-03-16': { title: 'Sauna', assignedUserSyncIds: ['ben'] },
      })
    }
    // The project goes to the whole series and lends it its colour. The day then has nothing of
    // its own to store, and no exception arises for the 23rd.
    const inProject = saved('2026-03-23', { projectId: 'p', color: 'bg-red-500' })
    expect(inProject).toMatchObject({ projectId: 'p', color: 'bg-red-500' })
    expect(inProject?.exceptions).toEqual(series.exceptions)
  })

  it('keeps the people who were chosen for the series while it was open', () => {
    const present = { ...lists, recurringTasks: [{ ...series, assignedUserSyncIds: ['cleo'] }] }
    // Opened with Ana, saved when the series already has Cleo. Ana in the opened task must not
    // pass for a choice of the user.
    const second = recurringOccurrence(series, '2026-03-02')
    const [saved] = edit(second, { change: { title: 'Sauna' }, present }).recurringTasks ?? []
    expect(saved?.assignedUserSyncIds).toEqual(['cleo'])
    expect(saved?.exceptions?.['2026-03-16']?.assignedUserSyncIds).toEqual(['ben'])
    const moved = edit(second, { change: { date: '2026-03-03' }, present }).tasks?.at(-1)
    expect(moved?.assignedUserSyncIds).toEqual(['cleo'])
  })

  it('gives its own people to the series when nothing else is chosen', () => {
    // The assignees are the same as before, but choosing the scope is a change in itself;
    // otherwise this would count as untouched.
    const [saved] = edit(monday, { chosen: { _assignScope: 'all' } }).recurringTasks ?? []
    expect(saved?.assignedUserSyncIds).toEqual(['ben'])
  })

  // With "all", the day loses its own assignees, so that it follows the series again: Ben's entry
  // is gone and Cleo comes from the series.
  it.each([
    ['this', ['ana'], ['cleo']],
    // The day has people of its own already.
    [undefined, ['ana'], ['cleo']],
    ['all', ['cleo'], undefined],
  ] as const)('assigns %s to whom the user has chosen', (_assignScope, forAll, forDay) => {
    const [saved] = edit(monday, { chosen: { assignedUserSyncIds: ['cleo'], _assignScope } }).recurringTasks ?? []
    expect(saved?.assignedUserSyncIds).toEqual(forAll)
    expect(saved?.exceptions?.['2026-03-16']?.assignedUserSyncIds).toEqual(forDay)
  })

  it('leaves the series when it moves, except a daily one', () => {
    const moved = edit(monday, { change: { date: '2026-03-18' } })
    // The notes stay with the series, so the moved day starts with empty ones. When repeating is
    // switched off, as tested further down, they come along.
    expect(moved.tasks?.[1]).toMatchObject({ id: 'new', title: 'Gym', date: '2026-03-18', notes: '' })
    expect(moved.recurringTasks?.[0]?.exceptions?.['2026-03-16']).toMatchObject({ skipped: true })
    const daily = edit(monday, { change: { date: '2026-03-18', recurrence: { type: 'daily' } } })
    expect(daily.tasks).toBeUndefined()
  })

  it('is met by a new rule that was chosen on it', () => {
    const [saved] = edit(monday, { change: { recurrence: { type: 'yearly' } } }).recurringTasks ?? []
    // The yearly rule counts from the chosen 16th, although the series began on March 2.
    expect(saved && expandRecurrence(saved, '2026-03-16', '2027-03-16')).toEqual(['2026-03-16', '2027-03-16'])
  })

  it('takes a new rule to the day that was chosen with it', () => {
    const dates = (date: string, recurrence: NewTask['recurrence']) => {
      const { tasks, recurringTasks } = edit(monday, { change: { date, title: 'Sauna', recurrence } })
      expect(tasks).toBeUndefined()
      const [saved = series] = recurringTasks ?? []
      return expandRecurrence(saved, '2026-03-01', '2026-03-31').map(day => [
        Number(day.slice(8)),
        recurringOccurrence(saved, day).title,
      ])
    }
    const before = [
      [2, 'Gym'],
      [9, 'Gym'],
    ]
    // March 19 is a Thursday, so the first rule meets it and the changed title goes there. The
    // second rule wants Tuesdays: its first day from the 19th on is the 24th, which gets the title
    // instead.
    expect(dates('2026-03-19', { type: 'weekly', daysOfWeek: [4] })).toEqual([...before, [19, 'Sauna'], [26, 'Gym']])
    expect(dates('2026-03-19', { type: 'weekly', daysOfWeek: [2] })).toEqual([...before, [24, 'Sauna'], [31, 'Gym']])
  })

  it('that was missed gives way to the new rule, and the other days before today stay', () => {
    const missed = { ...series, completedDates: [] }
    const present = { ...lists, recurringTasks: [missed] }
    const change: Partial<NewTask> = { date: '2026-03-12', recurrence: { type: 'weekly', daysOfWeek: [4] } }
    const [saved = missed] = edit(recurringOccurrence(missed, '2026-03-02'), { present, change }).recurringTasks ?? []
    // The missed 2nd is skipped because it was moved to the 12th, a Thursday. The 9th was missed
    // as well but was not the day being edited, so it stays.
    expect(expandRecurrence(saved, '2026-03-01', '2026-03-20')).toEqual(['2026-03-09', '2026-03-12', '2026-03-19'])
  })

  it('stays as a task when repeating is switched off, and so do the days before it', () => {
    const done = edit(recurringOccurrence(series, '2026-03-09'), { change: { recurrence: null } })
    expect(done.deletedId).toBeUndefined()
    // The series ends on the day before the chosen one, and its record lives on; hence there is no
    // tombstone.
    expect(done.recurringTasks?.[0]?.recurrence.endDate).toBe('2026-03-08')
    expect(done.tasks?.[1]).toMatchObject({ id: 'new', date: '2026-03-09', completed: true, notes: 'Towel' })
    const present = { ...lists, recurringTasks: [{ ...series, completedDates: [] }] }
    const first = edit(recurringOccurrence(series, '2026-03-02'), { present, change: { recurrence: null } })
    expect(first).toMatchObject({ deletedId: 'gym', recurringTasks: [] })
  })

  it('is one task when the series has gone', () => {
    // The opened form still holds the weekly rule. It is dropped on purpose, or the vanished
    // series would come back as a new one.
    const { tasks, recurringTasks } = edit(monday, { present: empty })
    expect([tasks, recurringTasks]).toMatchObject([[{ title: 'Gym', date: '2026-03-16' }], undefined])
  })

  it('is a task of its own when it has left the series while it was open', () => {
    // An exception marked as deleted takes the day out of the series. A title stored in it would
    // show nowhere, so a separate task is made.
    const present = { ...lists, recurringTasks: [{ ...series, exceptions: { '2026-03-16': { deleted: true } } }] }
    const { tasks, recurringTasks } = edit(monday, { change: { title: 'Sauna' }, present })
    expect([tasks?.at(-1), recurringTasks]).toMatchObject([{ title: 'Sauna', date: '2026-03-16' }, undefined])
  })
})

// Where no date is given, the selected day steps in. A whole day discards the hour that was typed,
// so 15:00 becomes 00:00.
it.each<[string, Partial<NewTask>, string, object]>([
  ['a time', { startTime: '15:00' }, 'tasks', { date: '2026-03-11', startTime: '15:00' }],
  ['the whole day', { startTime: '15:00', isAllDay: true }, 'tasks', { startTime: '00:00', isAllDay: true }],
  ['the inbox', { openInInbox: true, deadline: '2026-03-20', priority: 1 }, 'unscheduledTasks', { priority: 1 }],
  ['a project without a day', { keepUnscheduled: true, projectId: 'p' }, 'unscheduledTasks', { projectId: 'p' }],
  ['a rule', { recurrence: { type: 'daily' } }, 'recurringTasks', { recurrence: { startDate: '2026-03-11' } }],
])('a new task with %s', (_, fields, list, expected) => {
  const { list: actual, record } = newRecord({ title: 'New', duration: 15, ...fields }, context)
  expect([actual, record]).toMatchObject([list, { id: 'new', title: 'New', duration: 15, ...expected }])
})

// The duration is taken out of the title in both cases, since it is stored either way. "tomorrow
// 3pm" stays in the title when the task gets no day, as those words would otherwise be lost.
it.each([
  [true, 'Call Ana tomorrow 3pm'],
  [false, 'Call Ana'],
])('a new task of a project that waits there without a day (%s) is called "%s"', (keepUnscheduled, title) => {
  const draft = reduceDraft(firstDraft, {
    type: 'title',
    title: 'Call Ana tomorrow 3pm for 45 min',
    used: null,
    now: context.now,
  })
  const { record } = newRecord({ ...draft.newTask, projectId: 'p', keepUnscheduled }, context)
  expect(record).toMatchObject({ title, duration: 45 })
})
