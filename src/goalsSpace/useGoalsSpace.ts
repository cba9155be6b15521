import { useSharedState } from '../core'

/** What the keyboard may ask of the space while it is shown at a desk. */
export interface GoalsSpaceKeys {
  setTab(tab: 'goals' | 'projects'): void
  newItem(): void
  focusFilter(): void
  moveSelection(step: -1 | 1): void
  /** False when nothing is selected that could be opened. */
  openSelected(): boolean
}

/** What others ask of the goals space: to show a goal or project, to open a project's planner or editor. */
export function useGoalsSpace() {
  const [goalsDashboardFocusId, setGoalsDashboardFocusId] = useSharedState<string | null>(null)
  const [goalsDashboardFocusProjectId, setGoalsDashboardFocusProjectId] = useSharedState<string | null>(null)
  const [duzaruzProjectId, setDuzaruzProjectId] = useSharedState<string | null>(null)
  const [pendingEditProjectId, setPendingEditProjectId] = useSharedState<string | null>(null)
  const [goalsSpaceKeys, setGoalsSpaceKeys] = useSharedState<GoalsSpaceKeys | null>(null)
  return {
    goalsDashboardFocusId,
    setGoalsDashboardFocusId,
    goalsDashboardFocusProjectId,
    setGoalsDashboardFocusProjectId,
    duzaruzProjectId,
    setDuzaruzProjectId,
    pendingEditProjectId,
    setPendingEditProjectId,
    goalsSpaceKeys,
    setGoalsSpaceKeys,
  }
}
