/*
 * Serves a request from the feature state by revealing its goal or project and clearing it, then
 * scrolls to the focused project's card and takes its mark away again.
 */
import { useEffect, useEffectEvent } from 'react'
import { useFeatureContext } from '../../core'
import { scrollPace } from '../../ui/scrollPace'
import type { SpaceScreen } from '../useSpaceScreen'

/** The page comes first. */
const settleMs = 350
const markedMs = 2400

/** Shows the goal or project that something else has asked for, and marks the project for a moment. */
export function useFocusRequests({ revealGoal, revealProject, focusedProjectId, setFocusedProjectId }: SpaceScreen) {
  const feature = useFeatureContext()
  const { goalsDashboardFocusId: goalId, goalsDashboardFocusProjectId: projectId } = feature
  // An effect event sees the latest reveal functions without making them dependencies. Clearing
  // both ids lets the same one be asked for again; the effect then runs once more and finds
  // nothing to do.
  const serve = useEffectEvent(() => {
    if (goalId) revealGoal(goalId)
    if (projectId) revealProject(projectId)
    feature.setGoalsDashboardFocusId(null)
    feature.setGoalsDashboardFocusProjectId(null)
  })
  useEffect(() => {
    if (goalId || projectId) serve()
  }, [goalId, projectId])

  useEffect(() => {
    if (!focusedProjectId) return
    const scroll = setTimeout(() => {
      const card = document.querySelector(`[data-project-id="${CSS.escape(focusedProjectId)}"]`)
      card?.scrollIntoView({ behavior: scrollPace(), block: 'center' })
    }, settleMs)
    // Both timers start together, so the mark outlasts the start of the scroll by 2400 - 350 =
    // 2050 ms.
    const end = setTimeout(() => setFocusedProjectId(null), markedMs)
    return () => {
      clearTimeout(scroll)
      clearTimeout(end)
    }
  }, [focusedProjectId, setFocusedProjectId])
}
