/*
 * Checks which inbox tasks are offered to a project, and what becomes of those that are chosen.
 * Both tests share one inbox, in which each task stands for a different case.
 */
import { expect, it } from 'vitest'
import type { Project } from '../goals'
import type { Task } from '../tasks'
import { assignInboxTasksToProject, inboxCandidatesForProject } from './inboxPicks'

const now = new Date('2026-03-11T10:00:00Z')
const project = (id: string, more: Partial<Project> = {}): Project => ({
  id,
  title: id,
  status: 'active',
  createdAt: '',
  updatedAt: '',
  ...more,
})
const projects = [project('shelf', { color: 'bg-teal-500' }), project('old', { status: 'archived' })]
/**
 * Tasks 1 to 3 have no living project. Task 4 has an active one, 5 is completed and 6 lies in a
 * bucket, so these three are not offered.
 */
const inbox: Task[] = [
  { id: 1, title: 'free', projectOrder: 10 },
  { id: 2, title: 'of an archived project', projectId: 'old' },
  { id: 3, title: 'of a deleted project', projectId: 'gone' },
  { id: 4, title: 'in a project', projectId: 'shelf' },
  { id: 5, title: 'done', completed: true },
  { id: 6, title: 'some day', bucketId: 'b1' },
]

it('offers whatever has no project any more', () => {
  expect(inboxCandidatesForProject(inbox, projects, () => true).map(({ id }) => id)).toEqual([1, 2, 3])
})

// Task 5 is chosen too but is completed, so it stays as it was. Task 1 loses its projectOrder,
// which belonged to its former place.
it('takes the chosen ones that still can be taken', () => {
  const moved = assignInboxTasksToProject(inbox, new Set([1, 5]), {
    project: projects[0] as Project,
    goal: null,
    projects,
    now,
  })
  expect(moved[0]).toEqual({
    id: 1,
    title: 'free',
    projectId: 'shelf',
    color: 'bg-teal-500',
    lastModified: now.toISOString(),
  })
  expect(moved.slice(1)).toEqual(inbox.slice(1))
})
