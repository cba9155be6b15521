import { minutesToTime, quarterHour, snapToQuarter } from '../../lib/civilDate'
import { stampAfter } from '../../lib/mergeStamp'
import type { MinuteSpan } from '../../lib/packLanes'
import { changeRecord } from '../../lib/recordList'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import { type HyperZelvoSessionConfig, sessionConfigOf, type TodayRoutine } from '../../routines'
import { type Task, type TaskLists, withScheduledTask } from '../../tasks'
import { dropItem, latestStart, nearestStart } from '../../views'
import type { ListItem } from './listItems'

// Where something lands that a finger carries over the day list, and what the drop changes. Only routines are in the
// way of the rest; an item of the list is a place of its own, whatever else begins there.

/** `routines`: those among the list's items. */
const overlapsTimedRoutine = (start: number, duration: number, routines: MinuteSpan[]) =>
  routines.some(({ startMin, endMin }) => start < endMin && start + duration > startMin)

/** The nearest quarter hour that no routine takes, rather a later than an earlier one. */
export function findFreeDropMinute(minute: number, duration: number, routines: MinuteSpan[]): number {
  const wanted = snapToQuarter(minute)
  const isFree = (start: number) =>
    start >= 0 && start <= latestStart && !overlapsTimedRoutine(start, duration, routines)
  for (let distance = 0; distance <= 1440; distance += quarterHour) {
    const [later, earlier] = [wanted + distance, wanted - distance]
    if (later + duration <= 1440 && isFree(later)) return later
    if (distance > 0 && isFree(earlier)) return earlier
  }
  return Math.min(wanted, latestStart)
}

export interface DropTarget {
  minute: number
  isBlocked: boolean
}

/** `share`: how far down the gap the finger is, from 0 to 1. */
export function targetInGap(
  { fromMin, toMin }: { fromMin: number; toMin: number },
  share: number,
  item: ListItem,
  routines: MinuteSpan[],
): DropTarget {
  const minute = fromMin + Math.min(1, Math.max(0, share)) * (toMin - fromMin)
  if (item._kind === 'routine') return { minute: nearestStart(minute), isBlocked: false }
  const duration = item.endMin - item.startMin
  const free = findFreeDropMinute(minute, duration, routines)
  return { minute: free, isBlocked: overlapsTimedRoutine(free, duration, routines) }
}

export const targetOnItem = (minute: number, item: ListItem, routines: MinuteSpan[]): DropTarget => ({
  minute,
  isBlocked: item._kind !== 'routine' && overlapsTimedRoutine(minute, item.endMin - item.startMin, routines),
})

// What a drop changes

const isAllDay = (item: ListItem) =>
  item._kind === 'deadline' ||
  (item._kind === 'task' && item.task.isAllDay) ||
  (item._kind === 'routine' && item.routine.isAllDay)

/** Whether the strip above the list takes it. A session without a time would be none. */
export const canBecomeAllDay = (item: ListItem) =>
  (item._kind === 'task' || item._kind === 'routine') && !isAllDay(item)

export interface ListDrop {
  item: ListItem
  /** A minute of the day, or the strip of all-day items. */
  target: number | 'all-day'
  date: string
  lists: TaskLists
  todayRoutines: TodayRoutine[]
  now: Date
  newId(): string
}

/** Undo knows the task lists alone: only their changes are a step that it can take back. */
type ListDropChanges =
  | { lists: Partial<TaskLists> }
  | { todayRoutines: TodayRoutine[] }
  | { projectId: string; hyperzelvo: HyperZelvoSessionConfig }

/** Null when everything stays as it is. */
export function dropOnList({ item, target, date, now, ...rest }: ListDrop): ListDropChanges | null {
  const startTime = target === 'all-day' ? null : minutesToTime(target)
  if (startTime ? target === item.startMin && !isAllDay(item) : !canBecomeAllDay(item)) return null
  if (item._kind === 'task' || item._kind === 'deadline') {
    const { lists } =
      dropItem({
        lists: rest.lists,
        item: item.task,
        source: item._kind === 'deadline' ? 'inbox' : 'calendar',
        target: { date: item.task.date ?? date, startTime },
        by: 'touch',
        now,
        newId: rest.newId,
        adjustStart: (_, start) => ({ conflicted: false, adjustedStartTime: start, conflictingEvent: null }),
        formatTime: String,
      }) ?? {}
    return lists ? { lists } : null
  }
  if (item._kind === 'routine') {
    const todayRoutines = changeRecord(rest.todayRoutines, item.routine.id, routine => ({
      ...routine,
      startTime,
      isAllDay: startTime === null,
      lastModified: stampAfter(now, routine.lastModified),
    }))
    return { todayRoutines }
  }
  const config = item._kind === 'hz-session' && sessionConfigOf(item.session.project)
  if (!config || !startTime) return null
  const scheduledTimeOverrides = { ...config.scheduledTimeOverrides, [date]: startTime }
  return { projectId: item.session.project.id, hyperzelvo: { ...config, scheduledTimeOverrides } }
}

/** Null when the task has left the inbox meanwhile. */
export function dropFromInbox(
  { id, duration, color }: Task,
  { target, date, lists, now, newId }: Pick<ListDrop, 'date' | 'lists' | 'now' | 'newId'> & { target: number },
): { lists: Partial<TaskLists> } | null {
  const plan = {
    date,
    startTime: minutesToTime(target),
    isAllDay: false,
    duration: duration || usualMinutes,
    color: color || defaultTaskColor,
    transitionId: newId(),
  }
  const changes = withScheduledTask(lists, id, plan, now)
  return changes && { lists: changes }
}
