/*
 * Checks how the inbox is split into open and completed items of one list, and how a move reorders
 * the whole inbox.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { bucketItems, withItemAt } from './bucketItems'

const item = (id: string, more: Partial<Task> = {}) => ({ id, title: id, bucketId: 'b1', ...more }) as Task
/**
 * An inbox task without a bucket and a completed item stand between the open ones, so a move has
 * to get past rows that its list doesn't show.
 */
const inbox = [
  item('one'),
  item('post', { bucketId: undefined }),
  item('two'),
  item('done', { completed: true }),
  item('three'),
]
const order = (list: Task[]) => list.map(({ id }) => id).join(' ')

it('lists open items before the completed ones, without other lists and what is archived or another user’s', () => {
  const all = [...inbox, item('other', { bucketId: 'b2' }), item('old', { archived: true }), item('theirs')]
  const { open, done } = bucketItems(all, 'b1', ({ id }) => id !== 'theirs')
  expect([order(open), order(done)]).toEqual(['one two three', 'done'])
})

// Downwards, "one" leaves index 0 and is put in at 4, behind "three", which has moved up to 3.
it.each([
  ['one', 'three', 'post two done three one'],
  ['three', 'one', 'three one post two done'],
  ['two', 'two', 'one post two done three'],
  ['gone', 'one', 'one post two done three'],
])('moves %s to where %s stands', (id, target, expected) => {
  expect(order(withItemAt(inbox, id, target))).toBe(expected)
})
