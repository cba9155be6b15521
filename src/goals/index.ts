export { cardColumnCount, cardSizeScale, normalizeCardSize, type SpaceCardSize, spaceCardSizes } from './cardSizes'
export { newGoal, newProject, withoutArchivedGoals, withoutGoal, withPatch } from './goalChanges'
export { goalProgress, projectProgress } from './progress'
export { projectColor } from './projectColor'
export { areasInOrder, goalIdOf, sortProjectsBySortOrder } from './projectOrder'
export {
  type Area,
  areaKind,
  type Goal,
  goalKind,
  type HyperZelvoSessionConfig,
  type PlanStatus,
  type Project,
  projectKind,
} from './records'
export { stampSessions, withLaterSessions } from './sessionStamps'
export { type DesktopSpace, deletedGoalIdsKey, deletedProjectIdsKey, useGoalsProjects } from './useGoalsProjects'
