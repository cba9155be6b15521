import type { Area, Project } from './records'

/** As every place shows them: those that were put in order first, the others behind them in the list's order. */
export const sortProjectsBySortOrder = <P extends Pick<Project, 'sortOrder'>>(projects: P[]): P[] =>
  projects.toSorted((a, b) => (a.sortOrder ?? Number.MAX_VALUE) - (b.sortOrder ?? Number.MAX_VALUE))

/** A project whose goal is gone, or that never had one, stands alone. */
export const goalIdOf = (project: Pick<Project, 'goalId'>, goals: { id: string }[]): string | null =>
  goals.find(goal => goal.id === project.goalId)?.id ?? null

export const areasInOrder = (areas: Area[]): Area[] => areas.toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0))
