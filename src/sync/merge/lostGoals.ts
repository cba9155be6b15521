import type { Goal, Project } from '../../goals'
import { isMap } from '../../lib/isMap'
import type { SyncData } from './syncData'

/**
 * The data without links of projects to goals that one device has deleted or archived, while another made or changed the
 * project: no screen would show it. Like the others of that goal, it goes on alone. It keeps its stamp, as every device comes
 * to the same.
 */
export function withoutLostGoals<Data extends SyncData>(data: Data): Data {
  const [projects, goals, deletedIds] = [data.projects as Project[], data.goals as Goal[], data.deletedGoalIds]
  if (!Array.isArray(projects) || !Array.isArray(goals)) return data
  function isLost({ goalId, status }: Project): boolean {
    if (!goalId) return false
    const goal = goals.find(({ id }) => id === goalId)
    if (goal) return goal.status === 'archived' && status !== 'archived'
    // A goal that was never deleted may have yet to come.
    return isMap(deletedIds) && Object.hasOwn(deletedIds, goalId)
  }
  if (!projects.some(isLost)) return data
  return { ...data, projects: projects.map(project => (isLost(project) ? alone(project) : project)) }
}

const alone = ({ goalId, ...project }: Project): Project => project as Project
