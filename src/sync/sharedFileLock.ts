import { underLock } from '../platform/locks'

/**
 * Runs the work while nobody else brings this planner together with a file, neither another window nor another way of
 * syncing.
 */
export const underSharedFileLock = <T>(work: () => Promise<T>): Promise<T> => underLock('tolvane-shared-file', work)
