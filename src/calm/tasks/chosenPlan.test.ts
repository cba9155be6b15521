/*
 * Plays an evening and the next morning: each row gives the task as it was on 11 March and as it
 * is on 12 March, and the second plan judges the changes by the first one's `standing`.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { chosenPlan, planFields } from './chosenPlan'

const call: Task = { id: 'a', title: '打电话', date: '2026-03-11', startTime: '11:00' }
const waiting: Task = { id: 'b', title: '还书', deadline: '2026-03-13' }

// A moved deadline alters `standing`, so all of `planFields` go, though only the hour was changed.
// For a new task, 11 March <= date < 12 March outdates the 11th, but not the 9th.
it.each<[string, Partial<Task>, Partial<Task>, object, readonly string[]]>([
  ['a task that stands where it stood', call, { ...call, isAllDay: false, notes: '问安娜' }, {}, []],
  ['a task whose deadline has moved', call, { ...call, deadline: '2026-03-20' }, { startTime: '02:00' }, planFields],
  ['a task in the inbox, for which each day proposes itself', waiting, waiting, { date: '2026-03-11' }, []],
  ['a new task', {}, {}, { date: '2026-03-12', startTime: '15:00' }, []],
  ['a new task whose day is over', {}, {}, { date: '2026-03-11', startTime: '15:00' }, ['date']],
  ['a new task for a day that was over already', {}, {}, { date: '2026-03-09' }, []],
])('knows the next morning what holds no more of the plan for %s', (_, before, now, changes, outdated) => {
  const { standing } = chosenPlan(before, '2026-03-11')
  expect(chosenPlan(now, '2026-03-12').outdated(changes, standing)).toEqual(outdated)
})
