/*
 * Checks what the dry run foretells for pairs of task lists: whether a round would write the file,
 * change the device, both or neither.
 */
import { expect, it } from 'vitest'
import { dryRunMerge } from './dryRunMerge'

/**
 * Months count from zero, so this is 10 March, 15:00 UTC; the tasks are dated minutes after nine
 * that day.
 */
const now = Date.UTC(2026, 2, 10, 15)
const task = (id: string, minute: number) => ({
  id,
  lastModified: new Date(Date.UTC(2026, 2, 10, 9, minute)).toISOString(),
})
const run = (local: object[], remote: object[]) =>
  dryRunMerge({ local: { tasks: local }, remote: { tasks: remote }, options: { now, boundary: null } })

it.each([
  ['nothing', [task('a', 1)], [task('a', 1)], { wouldWrite: false, wouldApply: false }],
  [
    'another order',
    [task('a', 1), task('b', 1)],
    [task('b', 1), task('a', 1)],
    { wouldWrite: false, wouldApply: false },
  ],
  ['a task that only the file has', [], [task('a', 1)], { wouldWrite: false, wouldApply: true }],
  ['a task that only the device has', [task('a', 1)], [], { wouldWrite: true, wouldApply: false }],
  [
    'later copies on both sides',
    [task('a', 1), task('b', 2)],
    [task('a', 2), task('b', 1)],
    { wouldWrite: true, wouldApply: true },
  ],
])('foretells what a round does about %s', (_, local, remote, answer) => {
  // In the last case the file has the later a, to be applied, and the device the later b, to be
  // written.
  expect(run(local, remote)).toMatchObject({ ...answer, flagWithoutDiff: false, error: null })
})

it('tells when the data can not be merged', () => {
  // A number in place of the task list makes the merge fail, which must come back as text and not
  // be thrown.
  expect(run([], 5 as never)).toMatchObject({ wouldWrite: false, error: expect.any(String) })
})
