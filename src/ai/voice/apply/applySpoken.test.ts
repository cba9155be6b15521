/*
 * Checks how spoken tasks and edits turn into changed lists. The first group makes new tasks, the
 * second runs single edits against fixed lists and then a mixed batch against newer ones, and the
 * last test covers the count shown to the user beforehand. The tests share three sample tasks and
 * one fixed moment, and work only because `applySpoken` returns new lists instead of altering
 * those it is given.
 */
import { describe, expect, it } from 'vitest'
import type { Task, TaskLists } from '../../../tasks'
import type { ParsedVoiceTask, VoiceEdit, VoiceEditCommand } from '../voiceTypes'
import { applySpoken } from './applySpoken'
import { countChanges } from './countChanges'

/**
 * Months count from 0, so this is 11 March 2026 at ten, a Wednesday. The repetition test depends
 * on the weekday.
 */
const now = new Date(2026, 2, 11, 10)
const today = '2026-03-11'
/**
 * The title has the same word as a tag and at the end of an address, so that a test can tell
 * whether only the tag is touched.
 */
const planned: Task = {
  id: 'plan',
  title: 'Standup #work https://a.example/#work',
  date: today,
  startTime: '09:00',
  duration: 30,
}
/**
 * Has no date and stands in the inbox; its notes show whether the other fields survive a move.
 */
const waiting: Task = { id: 'wait', title: 'Tax', priority: 2, deadline: '2026-03-20', notes: 'Form 7' }
/**
 * The title is nothing but a tag, so taking the tag out would leave no title at all.
 */
const finished: Task = {
  id: 'done',
  title: '#home',
  date: today,
  completed: true,
  completedAt: '2026-03-11T08:00:00+01:00',
}
const lists: TaskLists = { tasks: [planned, finished], unscheduledTasks: [waiting], recycleBin: [], recurringTasks: [] }

const spoken = (fields: Partial<ParsedVoiceTask>): ParsedVoiceTask => ({
  id: 'new',
  title: 'call Ann',
  tags: ['family'],
  date: null,
  time: null,
  duration: 30,
  priority: 2,
  deadline: '2026-03-20',
  notes: '',
  ...fields,
})
/**
 * `source` is "scheduled" even for a task that waits. That does no harm here, since `applySpoken`
 * looks in the lists themselves; `countChanges` does read it, so the last test sets it.
 */
const command = (resolvedTask: Task | null, edit: Omit<VoiceEdit, 'taskMatch'>) =>
  ({ id: 'edit', taskMatch: 'x', resolvedTask, source: 'scheduled', ...edit }) as VoiceEditCommand

describe('a new task', () => {
  const make = (fields: Partial<ParsedVoiceTask>) =>
    applySpoken(lists, { tasks: [spoken(fields)], edits: [] }, { now }).changes

  it('waits without a day', () => {
    // The second place, because the waiting task is already first in the inbox.
    const { unscheduledTasks } = make({ time: '15:00' }) ?? {}
    expect(unscheduledTasks?.[1]).toMatchObject({
      id: 'new',
      title: 'Call Ann #family',
      priority: 2,
      deadline: '2026-03-20',
    })
    // The spoken 15:00 is dropped: without a day there is nothing for it to belong to.
    expect(unscheduledTasks?.[1]).not.toHaveProperty('startTime')
  })

  it('has priority and deadline until it has a time of its own', () => {
    // Third, after the two tasks already in the list. A day without a time gets 09:00, which is a
    // default and not a time of its own, so the priority stays.
    expect(make({ date: today })?.tasks?.[2]).toMatchObject({
      date: today,
      startTime: '09:00',
      isAllDay: false,
      priority: 2,
    })
    // With a spoken time the priority and deadline must be absent altogether, not merely empty.
    const timed = make({ date: today, time: '15:00' })?.tasks?.[2]
    expect(timed).toMatchObject({ date: today, startTime: '15:00' })
    expect(timed).not.toHaveProperty('priority')
    expect(timed).not.toHaveProperty('deadline')
  })

  it('repeats from the first day that its words mean', () => {
    // Day 1 is Monday. Said on Wednesday the 11th, the repetition must start on Monday the 16th
    // and not on the day it was said.
    const recurrence = { type: 'biweekly' as const, daysOfWeek: [1] }
    expect(make({ date: today, recurrence })?.recurringTasks?.[0]).toMatchObject({
      isAllDay: true,
      startTime: '00:00',
      recurrence: { ...recurrence, startDate: '2026-03-16' },
    })
    // Without a date the repetition does not count, and the task waits in the inbox like any
    // other.
    expect(make({ recurrence })).toHaveProperty('unscheduledTasks')
  })
})

describe('an edit', () => {
  // Each row gives a name, the task, the edit and the fields expected afterwards; null means that
  // no list may change.
  it.each<[string, Task, Omit<VoiceEdit, 'taskMatch'>, Partial<Task> | null]>([
    [
      'keeps the day',
      planned,
      { action: 'move', date: null, time: '11:00' } as VoiceEdit,
      { date: today, startTime: '11:00' },
    ],
    [
      'keeps the time',
      planned,
      { action: 'move', date: '2026-03-13', time: null } as VoiceEdit,
      { date: '2026-03-13', startTime: '09:00' },
    ],
    [
      'plans what waits',
      waiting,
      { action: 'move', date: '2026-03-13', time: null } as VoiceEdit,
      { startTime: '09:00', notes: 'Form 7' },
    ],
    [
      'keeps tags and addresses',
      planned,
      { action: 'rename', newTitle: 'Daily' } as VoiceEdit,
      { title: 'Daily #work https://a.example/#work' },
    ],
    [
      'takes a tag out, not an address',
      planned,
      { action: 'removeTag', tag: 'work' } as VoiceEdit,
      { title: 'Standup https://a.example/#work' },
    ],
    ['leaves a title', finished, { action: 'removeTag', tag: 'home' } as VoiceEdit, null],
    ['adds no tag twice', planned, { action: 'addTag', tag: 'work' } as VoiceEdit, null],
    ['leaves what is done', finished, { action: 'complete' }, null],
    ['opens again', finished, { action: 'uncomplete' }, { completed: false, completedAt: null }],
    ['ranks only what waits', planned, { action: 'changePriority', priority: 3 } as VoiceEdit, null],
    ['ranks', waiting, { action: 'changePriority', priority: 3 } as VoiceEdit, { priority: 3 }],
    ['does nothing unknown', planned, { action: 'other', name: 'archive' } as VoiceEdit, null],
  ])('%s', (_, task, edit, expected) => {
    const { changes } = applySpoken(lists, { tasks: [], edits: [command(task, edit)] }, { now })
    // Both lists are searched, since a move can take a task out of the inbox and into the planned
    // ones.
    const changed = [...(changes?.tasks ?? []), ...(changes?.unscheduledTasks ?? [])].find(({ id }) => id === task.id)
    // Null is asked of the whole outcome, so an edit without effect must not hand back an equal
    // copy of a list either.
    if (expected) expect(changed).toMatchObject(expected)
    else expect(changes).toBeNull()
  })

  it('changes the task as it is now, and skips what is gone', () => {
    // The lists have moved on since the sentence was understood: the edit still carries the old
    // notes, "Form 7", and must not bring them back.
    const present = { ...lists, unscheduledTasks: [{ ...waiting, notes: 'Typed since' }] }
    const gone = { ...planned, id: 'gone' }
    const edits = [
      command(waiting, { action: 'move', date: today, time: '12:00' } as VoiceEdit),
      command(gone, { action: 'delete' }),
      command(null, { action: 'delete' }),
    ]
    const applied = applySpoken(present, { tasks: [], edits }, { now })
    // Of three edits, one moves a task, one names a task that is in neither list, and one never
    // had a task. The last counts neither as applied nor as gone.
    expect(applied).toMatchObject({ count: 1, gone: 1, changes: { unscheduledTasks: [] } })
    expect(applied.changes?.tasks?.at(-1)).toMatchObject({ id: 'wait', notes: 'Typed since', startTime: '12:00' })
    // Two tasks from before and the one that was moved in; the deletes have removed nothing.
    expect(applied.changes?.tasks).toHaveLength(3)
  })
})

it('asks the user to agree only to what changes something', () => {
  const rank = { action: 'changePriority', priority: 3 } as VoiceEdit
  // The same edit three times: on a planned task, on a waiting one and on none. Only the second
  // counts, which gives 1.
  const edits = [command(planned, rank), { ...command(waiting, rank), source: 'inbox' as const }, command(null, rank)]
  expect(countChanges({ tasks: [], edits })).toEqual({ tasks: 0, edits: 1 })
})
