import { useAppContext, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { dueHyperZelvoSessions, type HyperZelvoSession } from '../../routines'

/** Today's open focus sessions of projects, after those that were missed. */
export function useDueSessions(): HyperZelvoSession<Project>[] {
  const { thisMinute } = useAppContext()
  const { goalsProjectsEnabled, projects, isVisibleForUser } = useFeatureContext()
  if (!goalsProjectsEnabled) return []
  return dueHyperZelvoSessions(projects.filter(isVisibleForUser), thisMinute, isVisibleForUser)
}
