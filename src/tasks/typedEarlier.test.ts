// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { DraftState, NewTask } from './quickEntry/draft'
import type { RecurringTask, Task } from './records'
import { recurringOccurrence } from './recurrence'
import { keepTyped, typedEarlier } from './typedEarlier'

// What is kept goes by the first id of a task, so the record named "present" finds the words left
// under "former". The draft can do without `memory`, which is read only for new tasks.
it('offers what was typed for a task also after its line in a note has got a reference', () => {
  const task: Task = { id: 'former', title: 'Dentist' }
  const opened = { title: 'Dentist' } as NewTask
  keepTyped('form', { newTask: { ...opened, title: 'Dentist, second floor' }, opened } as DraftState, task)
  const renamed = { ...task, id: 'present', obsidianLegacyId: 'former' }
  expect(typedEarlier('form', opened, renamed)).toEqual({ title: 'Dentist, second floor' })
})

const swim: RecurringTask = {
  id: 'swim',
  title: 'Swim',
  startTime: '12:30',
  recurrence: { type: 'daily', startDate: '2026-03-01' },
}

// Each row holds a task, the plan chosen in its form, and the change that moves the task
// afterwards. The rows differ in what moves: an hour, a deadline, a first date, and the hour of a
// whole series.
it.each<[string, Task, Partial<NewTask>, Partial<Task>]>([
  [
    'a task',
    { id: 'lunch', title: 'Lunch', date: '2026-03-11', startTime: '12:30' },
    { date: '2026-03-12', startTime: '13:30' },
    { startTime: '14:00' },
  ],
  [
    'an inbox task',
    { id: 'call', title: 'Call', deadline: '2026-03-11' },
    { deadline: null },
    { deadline: '2026-03-13' },
  ],
  [
    'a task that waits in its project',
    { id: 'paint', title: 'Paint', projectId: 'house' },
    { keepUnscheduled: false, date: '2026-03-12' },
    { date: '2026-03-13' },
  ],
  [
    'a day of a series',
    recurringOccurrence(swim, '2026-03-11'),
    { startTime: '13:30' },
    recurringOccurrence({ ...swim, startTime: '14:00' }, '2026-03-11'),
  ],
])(
  'offers the plan that was chosen for %s while it stands where it stood, and its title always',
  (_, task, plan, moved) => {
    const form = (record: Task): NewTask => ({ ...record, recurrence: null })
    const opened = form(task)
    const left = { newTask: { ...opened, ...plan }, opened } as DraftState
    keepTyped('form', left, task)
    expect(typedEarlier('form', opened, task)).toMatchObject(plan)
    // Lunch stood at 12:30 and now stands at 14:00, so its kept standing no longer matches and the
    // plan is left out. No word was typed either, which leaves nothing to offer.
    expect(typedEarlier('form', form({ ...task, ...moved }), { ...task, ...moved })).toBeNull()

    // The same plan is kept again, now with a typed title. Words have a place apart from the plan
    // and don't depend on where the task stands, so the title alone comes back.
    keepTyped('form', { ...left, newTask: { ...left.newTask, title: 'Later' } }, task)
    expect(typedEarlier('form', form({ ...task, ...moved }), { ...task, ...moved })).toEqual({ title: 'Later' })
  },
)

it('offers the plan also after another window has saved the notes of the task', () => {
  const task: Task = { id: 'lunch', title: 'Lunch', date: '2026-03-11', startTime: '12:30' }
  const opened: NewTask = { title: 'Lunch', date: '2026-03-11', startTime: '12:30', isAllDay: false }
  keepTyped('form', { newTask: { ...opened, startTime: '13:30' }, opened } as DraftState, task)
  // Where a task stands is compared with false, null and absent fields all counted as null, and
  // notes have no part in it. Both records thus give the date and 12:30, and the chosen 13:30
  // still holds.
  const saved = { ...task, isAllDay: false, deadline: null, notes: 'Book a table' }
  expect(typedEarlier('form', opened, saved)).toMatchObject({ startTime: '13:30' })
})
