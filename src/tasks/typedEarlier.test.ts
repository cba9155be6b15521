// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import type { DraftState, NewTask } from './quickEntry/draft'
import type { Task } from './records'
import { keepTyped, typedEarlier } from './typedEarlier'

it('offers what was typed for a task also after its line in a note has got a reference', () => {
  const task: Task = { id: 'former', title: 'Dentist' }
  const opened = { title: 'Dentist' } as NewTask
  keepTyped('form', { newTask: { ...opened, title: 'Dentist, second floor' }, opened } as DraftState, task)
  const renamed = { ...task, id: 'present', obsidianLegacyId: 'former' }
  expect(typedEarlier('form', opened, renamed)).toEqual({ title: 'Dentist, second floor' })
})
