import { useSyncContext, useWatched } from '../../core'

/** Draws again with each run. */
export function useTodoist() {
  const { todoist } = useSyncContext()
  useWatched(todoist.runs)
  return todoist
}
