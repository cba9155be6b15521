/*
 * Patches one routine by a function of the current list, and renews its `lastModified` from the
 * clock and the previous stamp.
 */
import { stampAfter } from '../../lib/mergeStamp'
import { changeRecord } from '../../lib/recordList'
import type { TaskId } from '../../tasks'
import type { DragPlanner } from './planner'

/** Changes one of today's routines. */
export function changeRoutine(
  { setTodayRoutines }: DragPlanner,
  id: TaskId,
  changes: { startTime?: string | null; isAllDay?: boolean; duration?: number },
): void {
  // Fields missing from `changes` stay; a null `startTime` overwrites the old one.
  setTodayRoutines(routines =>
    changeRecord(routines, String(id), routine => ({
      ...routine,
      ...changes,
      lastModified: stampAfter(new Date(), routine.lastModified),
    })),
  )
}
