import { type Goal, goalProgress, type Project, projectProgress, sortProjectsBySortOrder } from '../../goals'
import { daysUntil } from '../../lib/civilDate'
import { indexByProject, type Task, type VisibilityTest } from '../../tasks'

// How far the user's goals have come, in whole percent.

interface GoalLists {
  goals: Goal[]
  projects: Project[]
  /** The tasks of the days and of the inbox. */
  tasks: Task[]
}

export const percent = (fraction: number) => Math.round(fraction * 100)

export const openProjectsOf = (goal: Goal, projects: Project[]) =>
  projects.filter(project => project.goalId === goal.id && project.status !== 'archived')

/** Sorts the tasks once for all goals and projects that ask for theirs. */
export function tasksByPlan({ projects, tasks }: Omit<GoalLists, 'goals'>) {
  const byProject = indexByProject(tasks)
  const ofProject = ({ id }: { id: string }) => byProject.get(id)
  return { ofProject, ofGoal: (goal: Goal) => openProjectsOf(goal, projects).flatMap(ofProject) }
}

export function countTasks(tasks: Task[]) {
  const counted = tasks.filter(task => !task.archived)
  return { totalTasks: counted.length, completedTasks: counted.filter(task => task.completed).length }
}

export interface GoalRow {
  goal: Goal
  progressPct: number
  daysLeft: number | null
  /** One for each project that has tasks. */
  projectBars: { id: string; progress: number }[]
}

/** The active goals, those due first at the top, with what the user sees of them. */
export function goalRows({ goals, ...lists }: GoalLists, isVisible: VisibilityTest, today: string): GoalRow[] {
  const projects = lists.projects.filter(isVisible)
  const { ofGoal, ofProject } = tasksByPlan({ ...lists, projects })
  return goals
    .filter(goal => goal.status === 'active' && isVisible(goal))
    .map(goal => ({
      goal,
      progressPct: percent(goalProgress(goal.id, projects, ofGoal(goal).filter(isVisible))),
      daysLeft: daysUntil(goal.targetDate, today),
      projectBars: sortProjectsBySortOrder(openProjectsOf(goal, projects)).flatMap(project => {
        const progress = projectProgress(project.id, ofProject(project).filter(isVisible))
        return progress === null ? [] : { id: project.id, progress: percent(progress) }
      }),
    }))
    .sort((a, b) => (a.daysLeft ?? Number.MAX_VALUE) - (b.daysLeft ?? Number.MAX_VALUE))
}

/** The active goals whose day has come, with the tasks of their projects. */
export function goalsDueOn(date: string, { goals, ...lists }: GoalLists) {
  const due = goals.filter(goal => goal.status === 'active' && goal.targetDate === date)
  if (due.length === 0) return []
  const { ofGoal } = tasksByPlan(lists)
  return due.map(goal => ({
    id: goal.id,
    title: goal.title,
    progressPct: percent(goalProgress(goal.id, lists.projects, ofGoal(goal))),
    ...countTasks(ofGoal(goal)),
  }))
}
