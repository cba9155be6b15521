/*
 * Checks that stampTasks() adds a reference to an open task, and leaves a task line within a code
 * fence and a completed task untouched.
 */
import { expect, it } from 'vitest'
import { stampTasks } from './stamp'

it('gives a reference to each open task, but to no example', () => {
  const example = '~~~\n- [ ] 9:00 Like this\n~~~'
  const stamped = stampTasks(`- [ ] Call\n${example}\n- [x] Done`, {
    noteKey: '2026-03-04',
    lineInUse: null,
    isTaken: () => false,
  })
  expect(stamped).toMatch(/^- \[ \] Call \^tl-\w{8}\n/)
  expect(stamped.endsWith(`\n${example}\n- [x] Done`)).toBe(true)
})
