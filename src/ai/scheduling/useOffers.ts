import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import { mayAskAi } from '../useAiConfig'
import { inboxToSchedule, unfinishedTasks } from './schedulableTasks'

// What AI could find a time for now: nothing, without a time frame to put it into. Without AI, the lists aren't
// taken, so that their changes draw nothing.

export function useIsScheduleOffered(): boolean {
  const app = useAppContext()
  const feature = useFeatureContext()
  if (!app.hasEnabledFrame || !mayAskAi(feature.aiConfig, 'smartScheduling')) return false
  const { unscheduledTasks } = app
  const { isVisibleForUser, goalsProjectsEnabled, projects } = feature
  return inboxToSchedule({ unscheduledTasks, isVisibleForUser, goalsProjectsEnabled, projects }).length > 0
}

export function useTasksToReschedule(): Task[] {
  const app = useAppContext()
  const { aiConfig, isVisibleForUser } = useFeatureContext()
  if (!app.hasEnabledFrame || !mayAskAi(aiConfig, 'aiReschedule')) return []
  const { tasks, today } = app
  return unfinishedTasks({ tasks, isVisibleForUser, today })
}
