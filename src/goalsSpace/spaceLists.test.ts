/*
 * Checks which goals and projects the space lists under its filters, and what archiving or
 * restoring does to the links between goals, projects and tasks. One set of goals and projects,
 * built below, feeds the list cases and is read against a fixed day, so the results don't depend
 * on the clock. The cases compare ids joined by spaces, which puts both membership and order into
 * one string.
 */
import { expect, it } from 'vitest'
import type { Area, Goal, Project } from '../goals'
import { restoredProject, withGoalArchived, withProjectArchived } from './cascades'
import { selectedGoalOf, spaceLists } from './spaceLists'

const today = '2026-03-11'
const now = new Date('2026-03-11T10:00:00Z')
const stamps = { createdAt: '2026-01-01T00:00:00.000Z', updatedAt: '2026-01-01T00:00:00.000Z' }
/**
 * `more` is spread last, so a case can override any default, even the status or the stamps.
 */
const goal = (id: string, more: Partial<Goal> = {}): Goal => ({ id, title: id, status: 'active', ...stamps, ...more })
const project = (id: string, more: Partial<Project> = {}): Project => ({
  id,
  title: id,
  status: 'active',
  ...stamps,
  ...more,
})
const area: Area = { id: 'home', name: 'Home', color: 'bg-blue-500', ...stamps }
const ids = (records: { id: string }[]) => records.map(({ id }) => id).join(' ')

/**
 * Against 2026-03-11, "late" has passed its date, "later" still has time and "open" has no date.
 * "done" names an area that isn't in the list of areas.
 */
const goals = [
  goal('later', { targetDate: '2026-12-01' }),
  goal('open'),
  goal('late', { targetDate: '2026-01-01', areaId: 'home' }),
  goal('done', { status: 'completed', areaId: 'gone' }),
  goal('old', { status: 'archived' }),
]
/**
 * Two kinds of missing goal matter here: Garden names one that isn't in `goals`, Attic one that is
 * there but archived.
 */
const projects = [
  project('Shelf', { sortOrder: 10 }),
  project('Garden', { sortOrder: 0, goalId: 'a goal that nobody has' }),
  project('Trip', { goalId: 'later' }),
  project('Attic', { goalId: 'old' }),
  project('Novel', { status: 'completed' }),
]
const lists = (more: Partial<Parameters<typeof spaceLists>[0]> = {}) =>
  spaceLists({
    goals,
    projects,
    allGoals: goals,
    areas: [area],
    areaFilter: 'all',
    projectsFilter: 'open',
    query: '',
    today,
    ...more,
  })

it('shows what is done or late first, and opens what can still be reached', () => {
  expect(ids(lists().orderedGoals)).toBe('done late later open')
  // With nothing chosen, "done" and "late" are passed over although they stand first.
  expect(selectedGoalOf(lists().orderedGoals, null, today)?.id).toBe('later')
  expect(selectedGoalOf(lists().orderedGoals, 'open', today)?.id).toBe('open')
})

it('counts a goal of an area that is gone as one without', () => {
  expect(ids(lists({ areaFilter: 'home' }).orderedGoals)).toBe('late')
  // "done" is here because its area "gone" can't be found; "old" is missing because archived goals
  // drop out before the area is looked at.
  expect(ids(lists({ areaFilter: 'uncategorized' }).orderedGoals)).toBe('done later open')
})

it('lists a project alone when its goal is gone, but not when that is archived', () => {
  // Garden (0) comes before Shelf (10). Trip and Attic still have their goals, and Novel is
  // completed, so the "open" filter leaves it out.
  expect(ids(lists().listedProjects)).toBe('Garden Shelf')
  // The query is trimmed, and neither case nor accents count: " GARD " finds Garden, and "cafe"
  // finds Café.
  expect(ids(lists({ query: ' GARD ' }).listedProjects)).toBe('Garden')
  expect(ids(lists({ projects: [project('Café')], query: 'cafe' }).listedProjects)).toBe('Café')
  expect(ids(lists({ projectsFilter: 'completed' }).listedProjects)).toBe('Novel')
})

it('lets open projects and tasks go on when what held them is archived', () => {
  const ofGoal = [project('open', { goalId: 'later' }), project('done', { goalId: 'later', status: 'completed' })]
  // The open project loses its goal and stays active; the completed one goes into the archive with
  // its goal and keeps the link.
  expect(withGoalArchived(ofGoal, 'later', now)).toMatchObject([
    { id: 'open', status: 'active', goalId: undefined },
    { id: 'done', status: 'archived', goalId: 'later' },
  ])
  const tasks = [
    { id: 1, title: '', projectId: 'open' },
    { id: 2, title: '', projectId: 'open', completed: true },
  ]
  expect(withProjectArchived(tasks, 'open')).toMatchObject([{ projectId: undefined }, { archived: true }])
})

it('brings a project back where it can be seen', () => {
  // Under the archived "old" the project would stay out of sight, so the link is cleared; "later"
  // is active, so nothing but the status changes.
  expect(restoredProject(project('a', { goalId: 'old' }), goals)).toEqual({ status: 'active', goalId: undefined })
  expect(restoredProject(project('a', { goalId: 'later' }), goals)).toEqual({ status: 'active' })
})
