export { cardColumnCount, cardSizeScale, normalizeCardSize, type SpaceCardSize, spaceCardSizes } from './cardSizes'
export { goalProgress, projectMinutes, projectProgress } from './progress'
export type { Area, Goal, PlanStatus, Project } from './records'
export { type DesktopSpace, type GoalsViewMode, useGoalsProjects } from './useGoalsProjects'
