/*
 * Checks that mending drops broken records, reports those with content by key, and lets null
 * values and unknown keys or fields through.
 */
import { expect, it } from 'vitest'
import { mendSyncData } from './mendSyncData'

it('takes out what no screen can show, and leaves what it does not know', () => {
  const task = { id: 'a', title: 'Swim', mood: 5 }
  const data = { tasks: [task, { id: 'b' }, null], habits: 'none', moods: [1], syncUrl: null }
  expect(mendSyncData(data)).toEqual({
    data: { tasks: [task], moods: [1], syncUrl: null },
    leftOut: { tasks: [{ id: 'b' }], habits: ['none'] },
  })
})
