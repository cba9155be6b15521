/*
 * Sums up goals and projects for the phone, with progress, counts and a short list of tasks for
 * each project. Tasks of the day and of the inbox are grouped by project first; `tasksOf` then
 * joins both groups in one order, which goals and projects share. The goal list takes active goals
 * alone, while the project list also keeps projects without a goal.
 */
import { countTasks, openProjectsOf, percent, tasksByPlan } from '../../classic'
import { type Goal, goalProgress, type Project, sortProjectsBySortOrder } from '../../goals'
import { daysUntil } from '../../lib/civilDate'
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import { sortByProjectOrder, type Task } from '../../tasks'

// The user's goals and projects, as the phone's widgets list them.

const shownTasks = 8

interface PlanInput {
  goals: Goal[]
  projects: Project[]
  /** The day's tasks, and those of the inbox. */
  tasks: Task[]
  unscheduledTasks: Task[]
}

/**
 * `false` counts as 0 and sorts before `true`. The sort is stable, so tasks that are equally done
 * keep their order.
 */
const openFirst = (a: { completed?: boolean }, b: { completed?: boolean }) =>
  Number(a.completed ?? false) - Number(b.completed ?? false)

function projectFigures({ id, title, status }: Project, tasks: Task[]) {
  // With no tasks the `&&` below passes 0 on, where a division of 0 by 0 would give NaN.
  const { totalTasks, completedTasks } = countTasks(tasks)
  return {
    id,
    title,
    status,
    progressPct: percent(totalTasks && completedTasks / totalTasks),
    totalTasks,
    completedTasks,
  }
}

/** What is given here is what the user sees. */
export function buildGoalsProjectsSummary({ goals, projects, tasks, unscheduledTasks }: PlanInput, today: string) {
  const scheduled = tasksByPlan({ projects, tasks })
  const waiting = tasksByPlan({ projects, tasks: unscheduledTasks })
  // Scheduled tasks come first, by date; a missing date compares as an empty text and so leads
  // them. Inbox tasks follow in the project's own order.
  const tasksOf = (project: Project) => [
    ...scheduled.ofProject(project).toSorted((a, b) => (a.date ?? '').localeCompare(b.date ?? '')),
    ...sortByProjectOrder(waiting.ofProject(project)),
  ]
  return {
    allGoals: goals
      .filter(goal => goal.status === 'active')
      .map(goal => {
        // The second sort moves completed projects to the end and otherwise keeps the sort order:
        // a finished project with order 0 still comes after an open one with 10.
        const ofGoal = sortProjectsBySortOrder(openProjectsOf(goal, projects)).sort(
          (a, b) => Number(a.status === 'completed') - Number(b.status === 'completed'),
        )
        const tasksOfGoal = ofGoal.flatMap(tasksOf)
        return {
          id: goal.id,
          title: goal.title,
          colorHex: taskColorHex(goal.color),
          targetDate: goal.targetDate ?? '',
          daysUntilDue: daysUntil(goal.targetDate, today),
          progressPct: percent(goalProgress(goal.id, projects, tasksOfGoal)),
          ...countTasks(tasksOfGoal),
          projects: ofGoal.map(project => projectFigures(project, tasksOf(project))),
        }
      }),
    allProjects: projects.flatMap(project => {
      const goal = goals.find(({ id, status }) => id === project.goalId && status !== 'archived')
      // A project whose goal is archived or not among `goals` is left out, while one that names no
      // goal stands alone.
      if (project.status === 'archived' || (project.goalId && !goal)) return []
      // The figures are counted from this whole list; the tasks shown leave out archived ones and
      // stop at eight.
      const tasksOfProject = tasksOf(project)
      return {
        ...projectFigures(project, tasksOfProject),
        goalId: goal?.id ?? '',
        goalTitle: goal?.title ?? '',
        goalColorHex: goal ? taskColorHex(goal.color) : '',
        colorHex: taskColorHex(project.color || goal?.color),
        tasks: tasksOfProject
          .filter(task => !task.archived)
          .sort(openFirst)
          .slice(0, shownTasks)
          .map(({ id, title, completed = false }) => ({ id, title: plainTitle(title), completed })),
      }
    }),
  }
}
