/*
 * Tests which projects a task can be given, and what a task takes on or loses when its project is
 * set, removed or never created.
 */
import { expect, it } from 'vitest'
import type { NewTask } from '../tasks'
import { projectChoices, withoutNewProject, withProject } from './taskProject'

// 'Lost' is not offered because its goal is archived, nor 'Done' because it is completed. 'Orphan'
// names a goal that is not in the list, so it stands among the standalone ones. A chosen project
// comes back as own only when the groups leave it out, hence undefined for 'p1'.
it('offers open projects under their goals, and always the one of the task', () => {
  const goals = [
    { id: 'g1', title: 'Fit' },
    { id: 'g2', title: 'Old', status: 'archived' },
  ]
  const projects = [
    { id: 'p1', title: 'Run', goalId: 'g1' },
    { id: 'p2', title: 'Lost', goalId: 'g2' },
    { id: 'p3', title: 'Garden' },
    { id: 'p4', title: 'Done', status: 'completed' },
    { id: 'p5', title: 'Orphan', goalId: 'deleted' },
  ]
  const titles = (chosen: string | null) => {
    const { own, groups } = projectChoices(projects, goals, chosen)
    return [
      own?.title,
      ...groups.map(group => `${group.label || 'Standalone'}: ${group.projects.map(({ title }) => title)}`),
    ]
  }
  expect(titles(null)).toEqual([undefined, 'Fit: Run', 'Standalone: Garden,Orphan'])
  expect(titles('p1')).toEqual([undefined, 'Fit: Run', 'Standalone: Garden,Orphan'])
  expect(titles('p2')[0]).toBe('Lost')
  expect(titles('p4')[0]).toBe('Done')
})

// The goal's colour replaces the task's; a project without a goal gives blue. Removing the project
// clears the people but keeps the colour.
it('lends a task the colour and the people of its project', () => {
  const goals = [{ id: 'g', color: 'bg-red-500' }]
  const task: NewTask = { title: 'Plant', color: 'bg-pink-500' }
  const inProject = withProject(task, { id: 'p', goalId: 'g', assignedUserSyncIds: ['ana'] }, goals)
  expect(inProject).toMatchObject({ projectId: 'p', color: 'bg-red-500', assignedUserSyncIds: ['ana'] })
  expect(withProject(task, { id: 'p' }, goals).color).toBe('bg-blue-500')
  expect(withProject(inProject, undefined, goals)).toMatchObject({
    projectId: null,
    color: 'bg-red-500',
    assignedUserSyncIds: [],
  })
})

// A colour equal to the new project's goalColor goes with it; a different one stays.
it('keeps a colour of its own when a new project is called off', () => {
  const task = { title: 'Plant', projectId: 'new', newProject: { title: 'Garden', goalColor: 'bg-red-500' } }
  expect(withoutNewProject({ ...task, color: 'bg-red-500' })).toEqual({
    title: 'Plant',
    projectId: null,
    assignedUserSyncIds: [],
  })
  expect(withoutNewProject({ ...task, color: 'bg-pink-500' }).color).toBe('bg-pink-500')
})
