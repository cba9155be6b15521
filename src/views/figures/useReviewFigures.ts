/*
 * Gathers the records of a review from both contexts and has a given function count figures from
 * them, at most once a minute as long as that function stays the same.
 */
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { ReviewLists } from './weekReview'

export function useReviewLists(): ReviewLists {
  const { tasks, unscheduledTasks, recurringTasks } = useAppContext()
  const { isVisibleForUser, ownedBy, goalsProjectsEnabled, goals, projects } = useFeatureContext()
  const { habitsEnabled, habits, habitLogs, gtdFrames, focusLog } = useFeatureContext()
  return {
    tasks,
    unscheduledTasks,
    recurringTasks,
    isVisibleForUser,
    ownedBy,
    goalsProjectsEnabled,
    goals,
    projects,
    habitsEnabled,
    habits,
    habitLogs,
    gtdFrames,
    focusLog,
  }
}

/** Counted when a page of the review opens, then once a minute, not at every change. */
export function useReviewFigures<Figures>(count: (lists: ReviewLists, now: Date) => Figures): Figures {
  const { thisMinute } = useAppContext()
  const lists = useReviewLists()
  // `count` must keep its identity: one written inline would count at every render. `lists` is
  // left out because it is a new object each time.
  return useMemo(() => count(lists, thisMinute), [count, thisMinute])
}
