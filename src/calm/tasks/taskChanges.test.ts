/*
 * Checks the list changes behind the calm task form, quick entry and the move to today. `save`
 * plays the form: it starts from the values of the opened record, lays the typed ones over them
 * and hands both to `withSavedTask` with the lists as they are by then. Opened and listed record
 * may therefore differ, which is how the tests stage changes from elsewhere. Clock and new id are
 * fixed, so that results can be compared whole.
 */
import { describe, expect, it } from 'vitest'
import type { Task } from '../../tasks'
import {
  type CalmTaskValues,
  calmTaskValues,
  hasValidDates,
  quickTask,
  withSavedTask,
  withTaskOnToday,
} from './taskChanges'

const now = new Date('2025-03-03T12:00:00Z')
/**
 * An hour ahead of `now`: a record that moves between the lists must still end up newer than this,
 * so the tests expect 13:00:01 and not 12:00.
 */
const later = '2025-03-03T13:00:00.000Z'

/**
 * The form trims notes, so the trailing space and line break show whether untouched notes are
 * written back.
 */
const scheduled: Task = {
  id: 'a',
  title: 'Write',
  date: '2025-03-03',
  startTime: '09:00',
  isAllDay: false,
  duration: 25,
  notes: 'kept as it is \n',
  priority: 2,
  color: 'bg-red-500',
  lastModified: later,
}
const waiting: Task = {
  id: 'b',
  title: 'Call',
  date: null,
  startTime: null,
  isAllDay: false,
  bucketId: 'b1',
  lastModified: later,
}

/** Opens the form of a task, types into it and saves it. */
function save(
  opened: Partial<Task>,
  typed: Partial<CalmTaskValues>,
  tasks = [scheduled],
  unscheduledTasks = [waiting],
) {
  return withSavedTask({ tasks, unscheduledTasks }, opened, { ...calmTaskValues(opened), ...typed }, 'new', now)
}

describe('the task form', () => {
  it('changes nothing but what was typed', () => {
    expect(save(scheduled, { title: 'Write more' }).tasks).toEqual([{ ...scheduled, title: 'Write more' }])
    expect(save(waiting, { priority: 3 }).unscheduledTasks).toEqual([{ ...waiting, priority: 3 }])
  })

  it('writes nothing when nothing was changed', () => {
    const lists = { tasks: [scheduled, { ...scheduled, id: 'c' }], unscheduledTasks: [waiting] }
    // Identity counts here, not equality: `change` in `useCalmTasks` takes the same object as the
    // sign that there is nothing to undo.
    expect(withSavedTask(lists, scheduled, calmTaskValues(scheduled), 'new', now)).toBe(lists)
  })

  it('leaves alone what came to the task while it was open', () => {
    const meanwhile = { ...scheduled, completed: true, date: '2025-03-05', notes: 'from the phone' }
    expect(save(scheduled, { title: 'Write more' }, [meanwhile]).tasks).toEqual([{ ...meanwhile, title: 'Write more' }])
    // Opened from the inbox but planned since: its place is looked up in the present lists, so it
    // stays among the scheduled ones.
    expect(save(waiting, { title: 'Call back' }, [{ ...scheduled, id: 'b' }], [])).toEqual({
      tasks: [{ ...scheduled, id: 'b', title: 'Call back' }],
      unscheduledTasks: [],
    })
  })

  it('joins notes that were typed elsewhere while it was open', () => {
    const meanwhile = { ...scheduled, notes: 'kept as it is\nfrom the phone' }
    const typed = { notes: 'typed here\nkept as it is' }
    expect(save(scheduled, typed, [meanwhile]).tasks[0]?.notes).toBe('typed here\nkept as it is\nfrom the phone')
  })

  it('takes an idea out of the bucket list, which would not show its deadline', () => {
    const [task] = save(waiting, { deadline: '2025-03-07' }).unscheduledTasks
    expect(task).toMatchObject({ id: 'b', deadline: '2025-03-07' })
    expect(task).not.toHaveProperty('bucketId')
  })

  it('moves a task without a date to the inbox, later than its last change', () => {
    const vaultTask = { ...scheduled, importSource: 'obsidian' }
    // The cleared time must come from the record before the edit: an empty time has already become
    // 00:00 in the edited one.
    const { tasks, unscheduledTasks } = save(vaultTask, { date: '', startTime: '' }, [vaultTask])
    expect(tasks).toEqual([])
    expect(unscheduledTasks[1]).toMatchObject({
      id: 'a',
      isAllDay: true,
      obsidianClearedTime: '09:00',
      lastModified: '2025-03-03T13:00:01.000Z',
    })
    expect(unscheduledTasks[1]?.date).toBeUndefined()
  })

  it('gives an inbox task its day', () => {
    // The time field stays empty and so is not among the changes; the whole day comes from the
    // form's full values once the task changes lists.
    const { tasks, unscheduledTasks } = save(waiting, { date: '2025-03-04' })
    expect(unscheduledTasks).toEqual([])
    expect(tasks[1]).toMatchObject({ date: '2025-03-04', isAllDay: true, startTime: '00:00' })
    expect(tasks[1]?.bucketId).toBeUndefined()
    expect(tasks[1]?.lastModified).toBe('2025-03-03T13:00:01.000Z')
  })

  it('saves a task that has gone meanwhile as a new one', () => {
    const anns = { assignedUserSyncIds: ['ann'] }
    // No list holds `a` any more. The new record takes over the form's values and the assignees,
    // but neither the block id nor the old `lastModified`.
    const { tasks } = save({ ...scheduled, ...anns, obsidianBlockId: 'x' }, { title: 'Write anyway' }, [])
    expect(tasks).toEqual([
      {
        id: 'new',
        title: 'Write anyway',
        date: '2025-03-03',
        startTime: '09:00',
        isAllDay: false,
        duration: 25,
        notes: 'kept as it is',
        priority: 2,
        color: 'bg-red-500',
        completed: false,
        subtasks: [],
        ...anns,
        createdAt: now.toISOString(),
      },
    ])
  })

  it('adds an action to a monthly plan', () => {
    // Without an id no record matches, and the project reaches the new task through the values
    // that the form began with.
    const { unscheduledTasks } = save({ title: '', projectId: 'p' }, { title: 'First step' })
    expect(unscheduledTasks[1]).toMatchObject({ id: 'new', title: 'First step', projectId: 'p', color: 'bg-green-500' })
  })

  it('knows a date from a text that looks like one', () => {
    const values = calmTaskValues()
    expect(hasValidDates({ ...values, date: '2024-02-29' })).toBe(true)
    expect(hasValidDates({ ...values, deadline: '2025-02-29' })).toBe(false)
  })
})

it('adds a typed title for the whole day, or to the inbox', () => {
  expect(quickTask('Swim', '2025-03-04', 'new', now)).toMatchObject({
    date: '2025-03-04',
    isAllDay: true,
    duration: 30,
  })
  expect(quickTask('Swim', null, 'new', now)).not.toHaveProperty('date')
})

it('moves a task to today', () => {
  const past = { ...scheduled, date: '2025-03-01' }
  // The inbox does not hold this one, so only its date changes and `lastModified` stays as it was.
  expect(withTaskOnToday({ tasks: [past], unscheduledTasks: [] }, 'a', now).tasks).toEqual([scheduled])
  const { tasks, unscheduledTasks } = withTaskOnToday({ tasks: [past], unscheduledTasks: [waiting] }, 'b', now)
  expect(unscheduledTasks).toEqual([])
  expect(tasks[1]).toMatchObject({
    id: 'b',
    date: '2025-03-03',
    isAllDay: true,
    lastModified: '2025-03-03T13:00:01.000Z',
  })
  expect(tasks[1]).not.toHaveProperty('bucketId')
})
