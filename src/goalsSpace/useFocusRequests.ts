import { useEffect } from 'react'
import { useCommands, useFeatureContext } from '../core'
import type { SpaceScreen } from './useSpaceScreen'

/** Shows the goal or project that somebody outside has asked for, once the space is in view. */
export function useFocusRequests(isActive: boolean, screen: Pick<SpaceScreen, 'revealGoal' | 'revealProject'>) {
  const feature = useFeatureContext()
  const { goalsDashboardFocusId: goalId, goalsDashboardFocusProjectId: projectId } = feature
  const { showGoal, showProject } = useCommands({
    showGoal(id: string) {
      feature.setGoalsDashboardFocusId(null)
      screen.revealGoal(id)
    },
    showProject(id: string) {
      feature.setGoalsDashboardFocusProjectId(null)
      screen.revealProject(id)
    },
  })
  useEffect(() => {
    if (isActive && goalId) showGoal(goalId)
  }, [isActive, goalId, showGoal])
  useEffect(() => {
    if (isActive && projectId) showProject(projectId)
  }, [isActive, projectId, showProject])
}
