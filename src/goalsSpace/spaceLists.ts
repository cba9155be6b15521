import { type Area, type Goal, goalIdOf, type Project, sortProjectsBySortOrder } from '../goals'
import { queryPattern } from '../lib/queryPattern'
import { firstOpenGoalIndex, sortGoalsByUrgency } from './goalOrder'

// What the space shows of the user's goals and projects under its filters.

export type ProjectsFilter = 'open' | 'completed'

interface SpaceInput {
  /** The goals that the user may see. */
  goals: Goal[]
  projects: Project[]
  /** Also those that the user may not see: their projects don't stand alone. */
  allGoals: Goal[]
  areas: Area[]
  /** "all", "uncategorized" or an area's id. */
  areaFilter: string
  projectsFilter: ProjectsFilter
  query: string
  /** "YYYY-MM-DD" */
  today: string
}

const isShown = ({ status }: { status: string }) => status !== 'archived'
const isCompleted = ({ status }: { status: string }) => status === 'completed'

function isInArea(goal: Goal, areas: Area[], filter: string): boolean {
  if (!filter || filter === 'all') return true
  const area = areas.find(({ id }) => id === goal.areaId)?.id ?? 'uncategorized'
  return area === filter
}

export function spaceLists({ goals, projects, allGoals, areas, areaFilter, projectsFilter, query, today }: SpaceInput) {
  const shownGoals = goals.filter(isShown)
  const shownProjects = projects.filter(isShown)
  const filteredGoals = shownGoals.filter(goal => isInArea(goal, areas, areaFilter))
  const orderedGoals = sortGoalsByUrgency(filteredGoals, today)
  // A goal that nobody has any more hides no project; one that is archived does.
  const standalone = sortProjectsBySortOrder(shownProjects.filter(project => goalIdOf(project, allGoals) === null))
  const openCount = standalone.filter(project => !isCompleted(project)).length
  const wanted = queryPattern(query.trim())
  return {
    shownGoals,
    shownProjects,
    filteredGoals,
    orderedGoals,
    allOrderedGoals: sortGoalsByUrgency(shownGoals, today),
    openCount,
    completedCount: standalone.length - openCount,
    listedProjects: standalone.filter(
      project => isCompleted(project) === (projectsFilter === 'completed') && wanted.test(project.title),
    ),
    archivedGoals: goals.filter(goal => !isShown(goal)),
    archivedProjects: projects.filter(project => !isShown(project)),
  }
}

/** The goal that the list view opens; the first one that can still be reached when nobody has chosen. */
export const selectedGoalOf = (ordered: Goal[], id: string | null, today: string): Goal | undefined =>
  ordered.find(goal => goal.id === id) ?? ordered[firstOpenGoalIndex(ordered, today)]

export const projectsOfGoal = (goal: Goal, shownProjects: Project[]): Project[] =>
  sortProjectsBySortOrder(shownProjects.filter(project => project.goalId === goal.id))
