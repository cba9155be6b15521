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
