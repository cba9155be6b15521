/*
 * Checks what a follow-up task starts with, which items offer one, and how the completion date and
 * the tag setting are read. The cases build on one task whose title carries the same tag in two
 * spellings.
 */
import { describe, expect, it } from 'vitest'
import { canFollowUp, completionDateOf, followUpTaskDraft, normalizeFollowUpTag } from './followUp'
import type { Task } from './records'

const task: Task = {
  id: 'a',
  title: 'Call Ann #Work #work',
  color: 'bg-red-500',
  projectId: 'p',
}

describe('a follow-up', () => {
  it('takes over words, tags, colour and an active project, its prefix selected', () => {
    const options = { prefix: ' Follow up: ', tag: 'WORK', note: 'done' }
    // The first spelling of a tag wins, so #work and the option WORK add nothing to #Work. The
    // trimmed prefix "Follow up:" has 10 characters, hence the selection.
    expect(followUpTaskDraft(task, { ...options, projects: [{ id: 'p' }] })).toEqual({
      title: 'Follow up: Call Ann #Work',
      selection: [0, 10],
      color: 'bg-red-500',
      projectId: 'p',
      openInInbox: true,
      deadline: null,
      priority: 0,
      notes: 'done',
    })
    const archived = followUpTaskDraft(task, { tag: 'later', projects: [{ id: 'p', status: 'archived' }] })
    expect([archived.title, archived.projectId]).toEqual(['Call Ann #Work #later', undefined])
  })

  it('is offered for own tasks and those of the task calendar', () => {
    const items = [task, { ...task, imported: true }, { ...task, imported: true, isTaskCalendar: true }]
    expect([...items, { ...task, nativeEventId: 'e' }, null].map(canFollowUp)).toEqual([
      true,
      false,
      true,
      false,
      false,
    ])
  })

  // The date is cut from the stamp as written, without conversion to another time zone. Lacking a
  // valid one, the day in a recurring id counts, then the fallback.
  it.each([
    ['2025-06-01T23:30:00+02:00', 'a', '2025-06-01'],
    [null, 'recurring-a-2025-05-30', '2025-05-30'],
    ['', 'a', '2025-06-10'],
  ])('knows when the task was done (%s, %s)', (completedAt, id, expected) => {
    expect(completionDateOf({ ...task, id, completedAt }, '2025-06-10')).toBe(expected)
  })

  it.each([
    [' ##waiting', 'waiting'],
    ['#9lives', ''],
    ['two words', ''],
  ])('reads the tag setting "%s"', (text, expected) => {
    expect(normalizeFollowUpTag(text)).toBe(expected)
  })
})
