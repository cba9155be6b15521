import { expect, it } from 'vitest'
import type { Task } from '../records'
import { inlineTitle, startInlineEdit, typeInlineTitle } from './inlineEdit'

const task: Task = { id: 't1', title: 'Lunch', date: '2026-03-11', startTime: '12:00', isAllDay: false, duration: 30 }
const friday = { text: '@fri', fields: { date: '2026-03-13' } }

it('changes the task with the first notation and gives its fields back when that goes', () => {
  const started = startInlineEdit(task)
  const typed = typeInlineTitle(started, 'Lunch with Ana', null, task)
  expect(typed).toMatchObject({ changes: null, edit: { hasWritten: false } })

  const moved = typeInlineTitle(typed.edit, 'Lunch with Ana @fri', friday, task)
  expect(moved).toMatchObject({ changes: { date: '2026-03-13' }, edit: { hasWritten: true } })
  expect(inlineTitle(moved.edit)).toBe('Lunch with Ana')

  const back = typeInlineTitle(moved.edit, 'Lunch with Ana @frida', null, { ...task, ...moved.changes })
  expect(back.changes).toEqual({ date: '2026-03-11' })
  expect(inlineTitle(back.edit)).toBe('Lunch with Ana @frida')
})

it('keeps notations as text where there is no task that they could change', () => {
  const { edit, changes } = typeInlineTitle(startInlineEdit(task), 'Lunch @fri', friday, undefined)
  expect([inlineTitle(edit), changes]).toEqual(['Lunch @fri', null])
})
