/*
 * Turns a day's frames, tasks, routines and focus sessions into one shape with a start and an end
 * in minutes, so that the list can sort, place and drag them alike. Small converters feed two
 * builders: one sorts the timed items, the other gathers all-day items and deadlines unsorted.
 * placeInTime expects the sorted list, because it takes the first match as what runs now or comes
 * next.
 */
import type { FrameInstance } from '../../lib/busyTime'
import { timeToMinutes } from '../../lib/civilDate'
import { type RoutineCompletions, routineItemId } from '../../lib/routineItems'
import { usualMinutes } from '../../lib/usualMinutes'
import { type HyperZelvoSession, sessionConfigOf, sessionSpan, type TodayRoutine } from '../../routines'
import { isImportedEvent, type Task, type TaskId } from '../../tasks'

// Everything of a day that the phone's list shows, in the order of its start.

interface TimedItem {
  id: TaskId
  startMin: number
  endMin: number
}

export type ListItem = TimedItem &
  (
    | { _kind: 'frame'; frame: FrameInstance }
    | { _kind: 'task' | 'deadline' | 'calendar-event'; task: Task }
    | { _kind: 'routine'; routine: TodayRoutine }
    | { _kind: 'hz-session'; session: HyperZelvoSession }
  )

/**
 * A duration of null or 0 falls back to usualMinutes. The end isn't cut at midnight: 23:30 with 60
 * minutes gives 1410 to 1470.
 */
const spanOf = ({ startTime, duration }: { startTime?: string | null; duration?: number | null }) => {
  const startMin = timeToMinutes(startTime)
  return { startMin, endMin: startMin + (duration || usualMinutes) }
}

export const taskItem = (task: Task): ListItem => ({
  _kind: isImportedEvent(task) ? 'calendar-event' : 'task',
  id: task.id,
  ...spanOf(task),
  task,
})

export const routineItem = (routine: TodayRoutine): ListItem => ({
  _kind: 'routine',
  id: routineItemId(routine.id),
  ...spanOf(routine),
  routine,
})

function frameItem(frame: FrameInstance): ListItem {
  const startMin = timeToMinutes(frame.start)
  // A frame that runs past midnight, say 22:00 to 06:00, would end before it starts (360 against
  // 1320); it gets no length instead and ends at 1320.
  const endMin = Math.max(startMin, timeToMinutes(frame.end))
  return { _kind: 'frame', id: `frame-${frame.frameId}`, startMin, endMin, frame }
}

function sessionListItem(session: HyperZelvoSession): ListItem {
  const { start, duration } = sessionSpan(sessionConfigOf(session.project) ?? { enabled: true }, session.date)
  return { _kind: 'hz-session', id: `hz-${session.project.id}`, startMin: start, endMin: start + duration, session }
}

interface DayItems {
  frames: FrameInstance[]
  tasks: Task[]
  /** None on any day but today. */
  routines: TodayRoutine[]
  sessions: HyperZelvoSession[]
}

/**
 * The sort is stable, so at equal starts the order is frames, tasks, routines, sessions. Routines
 * that start together thus stay side by side, which groupRoutines needs to put them in one row. A
 * routine with neither a start time nor the all-day mark ends up in neither list.
 */
export const buildListItems = ({ frames, tasks, routines, sessions }: DayItems): ListItem[] =>
  [
    ...frames.map(frameItem),
    ...tasks.filter(task => !task.isAllDay && !task.isExample).map(taskItem),
    ...routines.filter(routine => !routine.isAllDay && routine.startTime).map(routineItem),
    ...sessions.map(sessionListItem),
  ].sort((a, b) => a.startMin - b.startMin)

interface AllDayItems extends Pick<DayItems, 'tasks' | 'routines'> {
  /** Of the inbox. */
  deadlineTasks: Task[]
}

/** The strip above the list. */
export const buildAllDayItems = ({ tasks, deadlineTasks, routines }: AllDayItems): ListItem[] => [
  ...tasks.filter(task => task.isAllDay && !task.isExample).map(taskItem),
  ...deadlineTasks
    .filter(task => !task.isExample)
    .map(task => ({ ...taskItem(task), _kind: 'deadline' as const, task })),
  ...routines.filter(routine => routine.isAllDay).map(routineItem),
]

function isDone(item: ListItem, completions: RoutineCompletions): boolean {
  switch (item._kind) {
    case 'task':
      return item.task.completed === true
    case 'routine':
      // Completions are keyed by the routine's own id, not by the id of its list item.
      return Boolean(completions[item.routine.id])
    case 'hz-session':
      return item.session.isCompleted
    default:
      return false
  }
}

interface Moment {
  /** The present minute; null on any day but today. */
  now: number | null
  showsEarlier: boolean
  routineCompletions: RoutineCompletions
  /** What a finger holds stays on the screen, even when its time is over meanwhile. */
  liftedId?: TaskId
}

/** What of the list is shown, what runs now and what comes next. */
export function placeInTime(items: ListItem[], { now, showsEarlier, routineCompletions, liftedId }: Moment) {
  // The end is exclusive: at minute 600 an item from 540 to 600 is past and no longer current.
  const isPast = (item: ListItem) => now !== null && item.endMin <= now
  const visible = items.filter(item => showsEarlier || !isPast(item) || item.id === liftedId)
  if (now === null) return { visible, pastCount: 0, current: undefined, next: undefined }
  // Frames can't be what runs now or comes next, though pastCount includes them.
  const things = items.filter(item => item._kind !== 'frame')
  return {
    visible,
    pastCount: items.filter(isPast).length,
    current: things.find(item => item.startMin <= now && now < item.endMin),
    next: things.find(item => item.startMin > now && !isDone(item, routineCompletions)),
  }
}
