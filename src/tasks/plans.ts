import type { SharedSetter } from '../core'
import type { Goal, Project } from '../goals'
import { mayWrite } from '../platform/localStore'
import type { TaskLists } from './records'
import type { ListAccess } from './taskChanges'
import { recycleBinKey } from './tombstones'

// The lists as writers from outside change them: sibling apps by their events, and assistants.

export interface Plans extends TaskLists {
  projects: Project[]
  goals: Goal[]
}

export interface PlansAccess extends ListAccess {
  dataLoaded: boolean
  setProjects: SharedSetter<Project[]>
  setGoals: SharedSetter<Goal[]>
  /** Answers the keys whose change the store has refused. */
  saveData(): string[]
}

/** As they are now. Null while they are not loaded, or this window may not write. */
export const plansToChange = ({ dataLoaded, listsNow, setProjects, setGoals }: PlansAccess): Plans | null =>
  dataLoaded && mayWrite() ? { ...listsNow(), projects: setProjects.now(), goals: setGoals.now() } : null

const planKeys: Record<keyof Plans, string> = {
  tasks: 'dar-adarave-tasks',
  unscheduledTasks: 'dar-adarave-unscheduled',
  recycleBin: recycleBinKey,
  recurringTasks: 'dar-adarave-recurring-tasks',
  projects: 'dar-adarave-projects',
  goals: 'dar-adarave-goals',
}

/** Sets those that have changed, and answers whether the store holds the needed ones. Others may still wait for room. */
export function storePlans(
  { changeLists, setProjects, setGoals, saveData }: PlansAccess,
  changed: Partial<Plans>,
  needed = changed,
): boolean {
  const { projects, goals, ...lists } = changed
  changeLists(lists)
  if (projects) setProjects(projects)
  if (goals) setGoals(goals)
  const refused = saveData()
  return !Object.keys(needed).some(name => refused.includes(planKeys[name as keyof Plans]))
}
