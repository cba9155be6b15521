import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import { mayAskAi } from '../useAiConfig'
import { inboxToSchedule, unfinishedTasks } from './schedulableTasks'

// What the assistant could find a time for now: nothing, without a time frame to put it into.

export function useIsScheduleOffered(): boolean {
  const { unscheduledTasks, hasEnabledFrame } = useAppContext()
  const { aiConfig, isVisibleForUser, goalsProjectsEnabled } = useFeatureContext()
  if (!hasEnabledFrame || !mayAskAi(aiConfig, 'smartScheduling')) return false
  return inboxToSchedule({ unscheduledTasks, isVisibleForUser, goalsProjectsEnabled }).length > 0
}

export function useTasksToReschedule(): Task[] {
  const { tasks, today, hasEnabledFrame } = useAppContext()
  const { aiConfig, isVisibleForUser } = useFeatureContext()
  if (!hasEnabledFrame || !mayAskAi(aiConfig, 'aiReschedule')) return []
  return unfinishedTasks({ tasks, isVisibleForUser, today })
}
