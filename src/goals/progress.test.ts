/*
 * Checks progress as a share of planned minutes, for one project and for a goal.
 */
import { expect, it } from 'vitest'
import { goalProgress, projectMinutes, projectProgress } from './progress'

const tasks = [
  { projectId: 'read', duration: 90, completed: true },
  { projectId: 'read' },
  { projectId: 'read', duration: 600, archived: true },
  { projectId: 'run', duration: 120 },
  { projectId: 'old', duration: 60, completed: true },
]

it('weighs tasks by their minutes and leaves archived ones out', () => {
  // The task without a duration counts 30, so 90 + 30 = 120, of which 90 are done.
  expect(projectMinutes('read', tasks)).toBe(120)
  expect(projectProgress('read', tasks)).toBe(0.75)
  expect(projectProgress('none', tasks)).toBeNull()
})

it('weighs the projects of a goal by their minutes', () => {
  const projects = [
    { id: 'read', goalId: 'year', status: 'active' },
    { id: 'run', goalId: 'year', status: 'completed' },
    { id: 'none', goalId: 'year', status: 'active' },
    { id: 'old', goalId: 'year', status: 'archived' },
  ]
  // The total is 120 for read and 120 for run, whose open task counts as undone although its
  // project is completed. The archived project's 60 minutes are left out.
  expect(goalProgress('year', projects, tasks)).toBe(90 / 240)
  expect(goalProgress('other', projects, tasks)).toBe(0)
})
