/*
 * Checks whose notes the task form shows and how a draft's notes and subtasks change. The first
 * group resolves targets against small fixed lists, the last test runs a sequence of actions
 * through the reducer.
 */
import { describe, expect, it } from 'vitest'
import type { NewTask, Task } from '../tasks'
import { type DraftNotesAction, reduceDraftNotes, resolveNotesTarget } from './draftNotes'

/**
 * The inbox task has a number as its id and is asked for by '7' below, so ids must be compared as
 * text.
 */
const lists = {
  tasks: [
    { id: 'day', title: 'Swim' },
    { id: 'event', title: 'Fair', imported: true },
  ],
  unscheduledTasks: [{ id: 7, title: 'Call' }],
  recurringTasks: [
    { id: 'gym', title: 'Gym', notes: 'towel', recurrence: { type: 'daily' as const, startDate: '2026-03-01' } },
  ],
}
const targetOf = (editingTask: Task | null, schedulingId?: string) =>
  resolveNotesTarget({ ...lists, editingTask, schedulingId })

describe('the notes in the form', () => {
  it('belong to the draft, to the edited task or to the one that gets a time', () => {
    expect(targetOf(null)).toEqual({ kind: 'draft' })
    // The edited copy has an empty title: getting 'Swim' back proves that the record from the list
    // is returned.
    expect(targetOf({ id: 'day', title: '' })).toMatchObject({ task: lists.tasks[0] })
    expect(targetOf(null, '7')).toMatchObject({ task: lists.unscheduledTasks[0] })
    expect(targetOf({ id: 'event', title: '' })).toBeNull()
    expect(targetOf({ id: 'gone', title: '' })).toBeNull()
  })

  it('are those of the series on each of its days', () => {
    const day = { id: 'recurring-gym-2026-03-11', title: 'Gym, late', notes: 'old' }
    // 'towel' of the series replaces 'old', the day keeps its own title, and the subtasks that the
    // series lacks become an empty list.
    expect(targetOf(day)).toMatchObject({ task: { ...day, notes: 'towel', subtasks: [] } })
    expect(targetOf({ id: 'recurring-gone-2026-03-11', title: '' })).toBeNull()
  })
})

it('changes the notes and subtasks of its own draft only', () => {
  const draft: NewTask = { title: 'Trip', notesDraftKey: 'one' }
  const subtask = { id: 's', title: 'pack', completed: false }
  const actions: DraftNotesAction[] = [
    { type: 'notes', notes: 'by train' },
    { type: 'addSubtask', subtask },
    { type: 'addSubtask', subtask: { ...subtask, id: 'other' } },
    { type: 'toggleSubtask', id: 's' },
    { type: 'renameSubtask', id: 's', title: 'pack light' },
    { type: 'deleteSubtask', id: 'other' },
  ]
  const changed = actions.reduce((latest, action) => reduceDraftNotes(latest, 'one', action), draft)
  expect(changed).toMatchObject({ notes: 'by train', subtasks: [{ id: 's', title: 'pack light', completed: true }] })
  // `toBe` asks for the very same object: under a foreign key the reducer must not even copy the
  // draft.
  expect(actions.reduce((latest, action) => reduceDraftNotes(latest, 'two', action), draft)).toBe(draft)
})
