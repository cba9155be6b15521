/*
 * Holds the shared state through which other code asks the goals space for something, and brings
 * that space into view. A request comes from a call of `showGoal` or from a "goal" or "project"
 * deep link. Either way the id is first put into a focus state and then the space is opened;
 * `useFocusRequests` later reads the id, reveals the card and sets both focus states back to null.
 */
import { useEffect } from 'react'
import {
  addDeepLinkRoutes,
  followDeepLink,
  type LinkParameters,
  type SharedSetter,
  uncoverPage,
  useCommands,
  useSharedState,
} from '../core'
import type { GoalsSpaceKeys } from '../editing'
import type { DesktopSpace } from '../goals'

interface GoalsSpaceInput {
  isMobile: boolean
  setGoalsProjectsEnabled: SharedSetter<boolean>
  setMobileActiveTab(tab: 'goals'): void
  setMobileSettingsView(view: 'main'): void
  setDesktopSpace(space: DesktopSpace): void
  setShowDayDial(isOpen: false): void
}

/** What others ask of the goals space: to show a goal or project, to open a project's planner or editor. */
export function useGoalsSpace(input: GoalsSpaceInput) {
  const [goalsDashboardFocusId, setGoalsDashboardFocusId] = useSharedState<string | null>(null)
  const [goalsDashboardFocusProjectId, setGoalsDashboardFocusProjectId] = useSharedState<string | null>(null)
  const [duzaruzProjectId, setDuzaruzProjectId] = useSharedState<string | null>(null)
  const [pendingEditProjectId, setPendingEditProjectId] = useSharedState<string | null>(null)
  const [goalsSpaceKeys, setGoalsSpaceKeys] = useSharedState<GoalsSpaceKeys | null>(null)

  function openSpace(kind: 'goal' | 'project', id: string) {
    uncoverPage()
    // The calm layout has a dialog of its own for either.
    followDeepLink(`tolvane://plan?${new URLSearchParams({ kind, id })}`)
    // It would cover the space.
    input.setShowDayDial(false)
    // The desk has just one thing to switch; the phone needs both its tab and its settings view
    // set.
    if (!input.isMobile) return input.setDesktopSpace('goals')
    input.setMobileActiveTab('goals')
    input.setMobileSettingsView('main')
  }
  const { showGoal, goal, project } = useCommands({
    showGoal(id: string) {
      setGoalsDashboardFocusId(id)
      openSpace('goal', id)
    },
    goal({ id }: LinkParameters) {
      // The switch is asked when the link arrives, not when the hook was rendered. A direct call
      // of `showGoal` skips this check.
      if (id && input.setGoalsProjectsEnabled.now()) showGoal(id)
    },
    project({ id }: LinkParameters) {
      if (!id || !input.setGoalsProjectsEnabled.now()) return
      setGoalsDashboardFocusProjectId(id)
      openSpace('project', id)
    },
  })
  // What `addDeepLinkRoutes` returns is handed to React as the effect's cleanup.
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
