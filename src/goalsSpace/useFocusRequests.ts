import { useEffect, useEffectEvent } from 'react'
import { useFeatureContext } from '../core'
import type { SpaceScreen } from './useSpaceScreen'

/** Shows the goal or project that was just made, or asked for outside. A hidden space hears of it once it is in view. */
export function useFocusRequests({ revealGoal, revealProject }: SpaceScreen) {
  const feature = useFeatureContext()
  const { goalsDashboardFocusId: goalId, goalsDashboardFocusProjectId: projectId } = feature
  const serve = useEffectEvent(() => {
    if (goalId) revealGoal(goalId)
    if (projectId) revealProject(projectId)
    feature.setGoalsDashboardFocusId(null)
    feature.setGoalsDashboardFocusProjectId(null)
  })
  useEffect(() => {
    if (goalId || projectId) serve()
  }, [goalId, projectId])
}
