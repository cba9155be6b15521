import { useAppContext, useFeatureContext } from '../../core'

/** Whether the inbox shows anything else than it does by itself; the priority says so on its own button. */
export function useInboxFilterActive(): boolean {
  const { hideCompletedInbox, hideStandaloneTasksInbox, hideProjectTasksInbox } = useAppContext()
  const { inboxTagFilter, inboxProjectFilter } = useAppContext()
  const { goalsProjectsEnabled } = useFeatureContext()
  return (
    hideCompletedInbox ||
    hideStandaloneTasksInbox ||
    (goalsProjectsEnabled && !hideProjectTasksInbox) ||
    inboxTagFilter.length + inboxProjectFilter.length > 0
  )
}

/** Whether the user's choice may keep tasks out of it. */
export function useIsInboxNarrowed(): boolean {
  const { inboxPriorityFilter } = useAppContext()
  return useInboxFilterActive() || inboxPriorityFilter > 0
}
