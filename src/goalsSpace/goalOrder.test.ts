/*
 * Checks when a project counts as stalled within its goal. Each row changes one thing about a
 * project that would otherwise be stalled, so a failing row points to its rule.
 */
import { expect, it } from 'vitest'
import type { Goal, Project } from '../goals'
import { isProjectStalledInGoal } from './goalOrder'

const now = new Date('2026-03-11T09:30:00')
const stamps = { createdAt: '2026-01-01T08:00:00.000Z', updatedAt: '2026-01-01T08:00:00.000Z' }
const goal: Goal = { id: 'house', title: 'House', status: 'active', ...stamps }
const project: Project = { id: 'garden', title: 'Garden', status: 'active', goalId: 'house', ...stamps }
/**
 * The one open task has no date of completion and no schedule, which leaves the project at a
 * standstill.
 */
const lists = { tasks: [{ id: 1, title: 'Dig', projectId: 'garden' }], recurringTasks: [] }
/**
 * The clock stands at Wednesday 11 March, so Friday's session at 10:00 is still ahead.
 */
const session = { enabled: true, isRecurring: true, scheduledDays: ['friday'], scheduledTime: '10:00' }

it.each<[string, boolean, Partial<Project>, Goal | undefined]>([
  ['with open tasks and nothing done', true, {}, goal],
  ['without a goal', false, {}, undefined],
  ['whose goal does not want to hear of it', false, {}, { ...goal, hideStalled: true }],
  ['that is completed', false, { status: 'completed' }, goal],
  ['with a session to come', false, { hyperzelvo: session }, goal],
])('a project %s is stalled: %s', (_, isStalled, fields, itsGoal) => {
  expect(isProjectStalledInGoal({ ...project, ...fields }, itsGoal, lists, now)).toBe(isStalled)
})
