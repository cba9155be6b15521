/*
 * Checks that redo puts a task's line into House.md, the note its task names by then, and not into
 * the daily note of the first addition.
 */
import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import { asLine } from '../vaultText/notes/lineOfTask'
import { followUndo, type NewLines } from './newLines'

// The task is absent before and present after, and its entry starts as undone, so nothing is
// removed and `textOf` may return null.
it('writes the line of a task that comes back into the note in which it stood last', () => {
  const task = { id: 'a', title: 'Call', obsidianRawTitle: 'Call', obsidianBlockId: 'aaaaaaaa' } as Task
  const moved = { ...task, obsidianNotePath: 'House.md' }
  const addition = { type: 'task_append' as const, date: '2026-03-04', path: '2026-03-04.md', task }
  const lines: NewLines = new Map([['a', { addition, isUndone: true }]])
  const notes = { textOf: () => null, lineOf: (own: Task) => asLine(own, 'tasks') }
  const [without, withTask] = [[], [moved]].map(tasks => ({ tasks, unscheduledTasks: [] }))
  expect(followUndo(lines, without as never, withTask as never, notes)).toMatchObject([{ path: 'House.md' }])
})
