import { useEffect } from 'react'
import { addDeepLinkRoutes, type LinkParameters, type SharedSetter, useCommands, useSharedState } from '../core'
import type { GoalsSpaceKeys } from '../editing'
import type { DesktopSpace } from '../goals'

interface GoalsSpaceInput {
  isMobile: boolean
  setGoalsProjectsEnabled: SharedSetter<boolean>
  setMobileActiveTab(tab: 'goals'): void
  setDesktopSpace(space: DesktopSpace): void
}

/** What others ask of the goals space: to show a goal or project, to open a project's planner or editor. */
export function useGoalsSpace(input: GoalsSpaceInput) {
  const [goalsDashboardFocusId, setGoalsDashboardFocusId] = useSharedState<string | null>(null)
  const [goalsDashboardFocusProjectId, setGoalsDashboardFocusProjectId] = useSharedState<string | null>(null)
  const [duzaruzProjectId, setDuzaruzProjectId] = useSharedState<string | null>(null)
  const [pendingEditProjectId, setPendingEditProjectId] = useSharedState<string | null>(null)
  const [goalsSpaceKeys, setGoalsSpaceKeys] = useSharedState<GoalsSpaceKeys | null>(null)

  function openSpace() {
    if (input.isMobile) input.setMobileActiveTab('goals')
    else input.setDesktopSpace('goals')
  }
  const { showGoal, goal, project } = useCommands({
    showGoal(id: string) {
      setGoalsDashboardFocusId(id)
      openSpace()
    },
    goal({ id }: LinkParameters) {
      if (id && input.setGoalsProjectsEnabled.now()) showGoal(id)
    },
    project({ id }: LinkParameters) {
      if (!id || !input.setGoalsProjectsEnabled.now()) return
      setGoalsDashboardFocusProjectId(id)
      openSpace()
    },
  })
  useEffect(() => addDeepLinkRoutes({ goal, project }), [goal, project])

  return {
    showGoal,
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
