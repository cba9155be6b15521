import { useSyncContext, useWatched } from '../../core'

/** Draws again with each run. */
export const useTodoist = () => useWatched(useSyncContext().todoist)
