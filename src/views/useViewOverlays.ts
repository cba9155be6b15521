/*
 * Holds the shared state of what opens above the page, and hands out each value with its setter.
 */
import { useSharedState } from '../core'
import type { TaskMenu } from './taskMenu/TaskContextMenu'

/** What the views open above the page. */
export function useViewOverlays() {
  // Null means that no menu is open; the menu component draws nothing then.
  const [taskContextMenu, setTaskContextMenu] = useSharedState<TaskMenu | null>(null)
  const [showMobileDailySummary, setShowMobileDailySummary] = useSharedState(false)
  // Both sections of the statistics start folded.
  const [dailyStatsHabitsCollapsed, setDailyStatsHabitsCollapsed] = useSharedState(true)
  const [dailyStatsAllTimeCollapsed, setDailyStatsAllTimeCollapsed] = useSharedState(true)
  return {
    taskContextMenu,
    setTaskContextMenu,
    showMobileDailySummary,
    setShowMobileDailySummary,
    dailyStatsHabitsCollapsed,
    setDailyStatsHabitsCollapsed,
    dailyStatsAllTimeCollapsed,
    setDailyStatsAllTimeCollapsed,
  }
}
