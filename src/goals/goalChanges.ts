import { stampAfter } from '../lib/mergeStamp'
import { changeRecord } from '../lib/recordList'
import { goalIdOf, sortProjectsBySortOrder } from './projectOrder'
import type { Area, Goal, Project } from './records'

// How goals, projects and areas are made, changed and moved.

const orderStep = 10

const createdAt = (now: Date) => ({ createdAt: now.toISOString(), updatedAt: now.toISOString() })

export const newGoal = (fields: Partial<Goal> & { title: string }, id: string, now: Date): Goal => ({
  status: 'active',
  id,
  ...fields,
  ...createdAt(now),
})

/** Unlike a goal's, a project's id is never the caller's. */
export const newProject = (fields: Partial<Project> & { title: string }, id: string, now: Date): Project => ({
  status: 'active',
  ...fields,
  id,
  ...createdAt(now),
})

export function newArea(areas: Area[], fields: Partial<Area>, id: string, now: Date): Area {
  const last = Math.max(0, ...areas.map(area => area.order ?? 0))
  return { id, name: '', color: 'bg-blue-500', order: last + orderStep, ...fields, ...createdAt(now) }
}

/** An edit is later than what it replaces, whatever clock that was stamped by. */
export const withPatch = <T extends Goal | Project | Area>(list: T[], id: string, patch: Partial<T>, now: Date): T[] =>
  changeRecord(list, id, record => ({ ...record, ...patch, updatedAt: stampAfter(now, record.updatedAt) }))

/** The goals of a deleted area go on without one. */
export const withoutArea = (goals: Goal[], areaId: string, now: Date): Goal[] =>
  goals
    .filter(goal => goal.areaId === areaId)
    .reduce((list, goal) => withPatch(list, goal.id, { areaId: undefined }, now), goals)

/** The projects of a deleted goal go on alone. */
export const withoutGoal = (projects: Project[], goalId: string, now: Date): Project[] =>
  projects
    .filter(project => project.goalId === goalId)
    .reduce((list, project) => withPatch(list, project.id, { goalId: undefined }, now), projects)

/** An open project would appear nowhere while its goal is in the archive: it goes on alone. */
export function withoutArchivedGoals(projects: Project[], goals: Goal[], now: Date): Project[] {
  const archived = goals.filter(goal => goal.status === 'archived')
  const isHidden = ({ status, goalId }: Project) => status !== 'archived' && archived.some(({ id }) => id === goalId)
  return projects
    .filter(isHidden)
    .reduce((list, project) => withPatch(list, project.id, { goalId: undefined }, now), projects)
}

export const reorderedAreas = (areas: Area[], ids: string[], now: Date): Area[] =>
  areas.map(area =>
    ids.includes(area.id)
      ? { ...area, order: ids.indexOf(area.id) * orderStep, updatedAt: stampAfter(now, area.updatedAt) }
      : area,
  )

interface ProjectMove {
  id: string
  /** Null makes it a standalone project. */
  goalId: string | null
  beforeId?: string | null
}

/** Brings the projects of a group into the order that the screens show, on the places that they hold in the list. */
function inShownOrder(projects: Project[], isInGroup: (project: Project) => boolean): Project[] {
  const shown = sortProjectsBySortOrder(projects.filter(isInGroup))
  return projects.map(project => (isInGroup(project) ? (shown.shift() ?? project) : project))
}

/** Moves a project within its goal or to another, and numbers the projects of both anew. */
export function movedProject(
  projects: Project[],
  { id, goalId, beforeId }: ProjectMove,
  goals: Pick<Goal, 'id'>[],
  now: Date,
): Project[] {
  const project = projects.find(other => other.id === id)
  if (!project) return projects
  const groupOf = (other: Project) => goalIdOf(other, goals)
  const groups = new Set([groupOf(project), goalId])
  const ordered = [...groups].reduce((list, group) => inShownOrder(list, other => groupOf(other) === group), projects)
  const others = ordered.filter(other => other !== project)
  const neighbour = beforeId
    ? others.findIndex(other => other.id === beforeId)
    : others.findLastIndex(other => groupOf(other) === goalId)
  const place = neighbour < 0 ? others.length : beforeId ? neighbour : neighbour + 1

  const counts = new Map<string | null, number>()
  return others.toSpliced(place, 0, { ...project, goalId: goalId ?? undefined }).map(other => {
    const group = groupOf(other)
    if (!groups.has(group)) return other
    const position = counts.get(group) ?? 0
    counts.set(group, position + 1)
    const sortOrder = position * orderStep
    const isMoved = other.id === id
    if (!isMoved && other.sortOrder === sortOrder) return other
    // What is typed into the others elsewhere meanwhile has to stay the later change.
    return { ...other, sortOrder, updatedAt: stampAfter(isMoved ? now : new Date(0), other.updatedAt) }
  })
}
