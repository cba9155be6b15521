/*
 * Checks the rules about projects as a whole: when one is stalled, which one a written reference
 * means, how news of linked notes is applied, how tasks are reordered and how projects are
 * grouped. A drafted task is also followed from its goal's colour to the stored project. Ids
 * appear as numbers and as strings on purpose, since both must match.
 */
import { describe, expect, it } from 'vitest'
import { createProjectFromDraft, draftNewProjectTask } from './projectOfTask'
import {
  collectNoteLinkUpdates,
  groupProjectsByGoal,
  isProjectStalled,
  reorderProjectTasks,
  resolveProjectReference,
} from './projectTasks'
import type { Task } from './records'

const now = new Date('2025-06-10T12:00:00.000Z')

// Stalled needs an open task and no recent sign of life, be it the project's creation, a completed
// task or a completed day of a series. The tick of 3 June lies 7 days and 6 hours before now and
// still counts, so the limit is not exactly 168 hours; that of 2 June is too old.
describe('a stalled project', () => {
  const open: Task = { id: 1, title: 'open', projectId: 'p' }
  const done = (completedAt: string): Task => ({ id: 2, title: 'done', projectId: 'p', completed: true, completedAt })
  const old = { id: 'p', createdAt: '2025-06-01T00:00:00.000Z' }
  const series = (completedDates: string[]) => [
    {
      id: 3,
      title: 'series',
      projectId: 'p',
      recurrence: { type: 'daily' as const, startDate: '2025-01-01' },
      completedDates,
    },
  ]
  it.each([
    ['open tasks and no sign of life', [open, done('2025-06-02T23:00:00+02:00')], old, [], true],
    ['just begun', [open], { id: 'p', createdAt: '2025-06-04T12:00:00.000Z' }, [], false],
    ['all done', [done('2025-01-01T10:00:00+01:00')], old, [], false],
    ['a task done this week', [open, done('2025-06-03T08:00:00+02:00')], old, [], false],
    ['a repeated task done this week', [open], old, series(['2025-06-09']), false],
  ])('%s', (_, tasks, project, recurringTasks, expected) => {
    expect(isProjectStalled('p', tasks, project, recurringTasks, now)).toBe(expected)
  })
})

// A link's path is matched with the note paths first, so the first case finds project 2 although
// project 1 bears the title. Without such a note its last part counts as a title, whatever the
// case. Two active projects of one title give null, while the archived Garden does not make
// "garden" ambiguous.
it.each([
  ['[[Projects/Garden|Garden]]', '2'],
  ['[[Elsewhere/Garden]]', '1'],
  [' GARDEN ', '1'],
  ['House', null],
  ['[[House]] today', null],
  ['', null],
])('resolves the reference "%s"', (reference, expected) => {
  const projects = [
    { id: 1, title: 'garden' },
    { id: 2, title: 'Beds', obsidianNotePath: 'Projects/Garden.md' },
    { id: 3, title: 'House' },
    { id: 4, title: 'House' },
    { id: 5, title: 'Garden', status: 'archived' },
  ]
  expect(resolveProjectReference(reference, projects)).toBe(expected)
})

// The deletion comes later in the list but was observed a day earlier, so it does not mark the
// note as missing. Unlinking counts only for the path that is linked: G.md clears the goal's
// fields, Other.md does nothing. B.md does not replace A.md either. Each entity gets a single
// merged update, under its id as a string.
it('lets later observations of a note see the effect of earlier ones', () => {
  const projects = [{ id: 1, obsidianNotePath: 'A.md' }]
  const goals = [{ id: 'g', obsidianNotePath: 'G.md', obsidianNoteLinkPending: true }]
  const observations = [
    { targetId: '1', path: 'A.md', observedAt: '2025-06-02' },
    { targetId: '1', path: 'A.md', observedAt: '2025-06-01', deleted: true },
    { targetId: 'g', path: 'G.md', unlinked: true },
    { targetId: 'g', path: 'Other.md', unlinked: true },
    { targetId: 1, path: 'B.md' },
  ]
  expect(collectNoteLinkUpdates(observations, { projects, goals }, now)).toEqual({
    projects: [{ id: '1', updates: { obsidianNotePath: 'A.md', obsidianNoteMissingAt: null } }],
    goals: [
      { id: 'g', updates: { obsidianNotePath: null, obsidianNoteMissingAt: null, obsidianNoteLinkPending: null } },
    ],
  })
})

describe('a task that brings its project', () => {
  const goals = [
    { id: 'red', color: 'bg-red-500', assignedUserSyncIds: ['me'] },
    { id: 'teal', color: 'bg-teal-500' },
  ]

  it('wears the colour of the goal until one is chosen by hand', () => {
    const first = draftNewProjectTask({ title: 'Dig', color: undefined }, { title: 'Pond', goalId: 'red' }, goals)
    expect(first).toMatchObject({ color: 'bg-red-500', assignedUserSyncIds: ['me'] })
    const second = draftNewProjectTask(first, { title: 'Pond', goalId: 'teal' }, goals)
    expect(second.color).toBe('bg-teal-500')
    // Pink differs from the teal lent last, so it counts as chosen, and going back to the red goal
    // leaves it.
    const byHand = draftNewProjectTask({ ...second, color: 'bg-pink-500' }, { title: 'Pond', goalId: 'red' }, goals)
    expect(byHand.color).toBe('bg-pink-500')
  })

  it('is stored with the project, or without one when it has no name', () => {
    // Stands in for the store: it gives the project an id and keeps its colour, which the task
    // then takes over.
    const addProject = (project: { title: string; color: string }) => ({ ...project, id: 'new' })
    const draft = draftNewProjectTask({ title: 'Dig' }, { title: ' Pond ', goalId: 'red' }, goals)
    const { newTask, project } = createProjectFromDraft(draft, { addProject, goals })
    expect(newTask).toEqual({ title: 'Dig', color: 'bg-red-500', projectId: 'new', assignedUserSyncIds: ['me'] })
    expect(project).toMatchObject({ title: 'Pond', goalId: 'red', color: 'bg-red-500' })
    // A blank title creates nothing, and the task keeps neither the placeholder id nor the
    // project's fields.
    const nameless = createProjectFromDraft(draftNewProjectTask({ title: 'Dig' }, { title: ' ' }), { addProject })
    expect(nameless).toEqual({ newTask: { title: 'Dig', assignedUserSyncIds: [] }, project: null })
  })
})

// The three tasks share the places 0, 2 and 4 that they held before, while x and y stay where they
// are. The second "a" is ignored, but "gone" uses up a number, so b gets 30 and not 20.
it('reorders the tasks of a project on their places', () => {
  const tasks: Task[] = ['a', 'x', 'b', 'y', 'c'].map(id => ({ id, title: id }))
  const reordered = reorderProjectTasks(tasks, ['c', 'a', 'a', 'gone', 'b'], now)
  expect(reordered.map(({ id, projectOrder }) => [id, projectOrder])).toEqual([
    ['c', 0],
    ['x', undefined],
    ['a', 10],
    ['y', undefined],
    ['b', 30],
  ])
  // The same order again changes no number, and the very same array comes back.
  expect(reorderProjectTasks(reordered, ['c', 'a', 'gone', 'b'], now)).toBe(reordered)
})

// Project b belongs to an archived goal and joins c, which has none, in the group without a label.
// The completed d is left out, and a goal without projects gets no group.
it('groups active projects by goal, the others on their own', () => {
  const goals = [
    { id: 1, title: 'Home' },
    { id: 2, title: 'Old', status: 'archived' },
    { id: 3, title: 'Empty' },
  ]
  const projects = [
    { id: 'a', goalId: '1' },
    { id: 'b', goalId: 2 },
    { id: 'c' },
    { id: 'd', goalId: 1, status: 'completed' },
  ]
  const groups = groupProjectsByGoal(projects, goals).map(group => [group.label, group.projects.map(({ id }) => id)])
  expect(groups).toEqual([
    ['Home', ['a']],
    ['', ['b', 'c']],
  ])
})
