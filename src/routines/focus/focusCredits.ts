import { justAfter, recordStamp } from '../../lib/mergeStamp'
import { presentId, type Task, type TaskId, taskWithId } from '../../tasks'
import type { FocusLog, FocusLogEntry } from './useFocusLog'

// What a focus session leaves behind: minutes in its tasks, and its share of the day's focus log. Both are written while
// it still runs, since the window may close at any time. So each write takes the place of what the session wrote before.

export type TaskMinutes = ReadonlyMap<TaskId, number>

/** Those that can keep minutes: neither a day of a series nor a task in the inbox does. */
export const keepersIn = (tasks: Task[], ids: TaskId[]) => ids.filter(id => taskWithId(presentId(id), tasks))

/** Shares out minutes of work: among the tasks that are still open or, when none is, among those that were at its start. */
export function withWork(credits: TaskMinutes, minutes: number, open: TaskId[], openBefore: TaskId[]): TaskMinutes {
  const worked = open.length > 0 ? open : openBefore
  const shares = worked.map((id): [TaskId, number] => [id, (credits.get(id) ?? 0) + minutes / worked.length])
  return new Map([...credits, ...shares])
}

/**
 * The same list when nobody's minutes have changed. The timer writes by itself, as when a computer wakes, and maybe before it
 * hears of an edit elsewhere: that has to stay the later one.
 */
export function withFocusMinutes(tasks: Task[], credits: TaskMinutes, written: TaskMinutes): Task[] {
  // What was written under a former id has moved on with its task.
  const news = new Map<TaskId, number>()
  for (const id of new Set([...credits.keys(), ...written.keys()])) {
    const present = presentId(id)
    news.set(present, (news.get(present) ?? 0) + (credits.get(id) ?? 0) - (written.get(id) ?? 0))
  }
  const added = (id: TaskId) => news.get(id) ?? 0
  const isCredited = ({ id }: Task) => added(id) !== 0
  if (!tasks.some(isCredited)) return tasks
  return tasks.map(task => {
    if (!isCredited(task)) return task
    const focusMinutes = Math.max(0, (task.focusMinutes ?? 0) + added(task.id))
    return { ...task, focusMinutes, lastModified: justAfter(recordStamp(task)) }
  })
}

export interface SessionShare {
  minutes: number
  cycleCount: number
  taskCount: number
}

/** By the clock of that moment: whoever travels goes on with the same session. */
export interface SessionStart {
  date: string
  /** Minute of the day. */
  start: number
}

const maxSpans = 60

/** The day on which the session began gets all of it. A log that another device brought may not know the session yet. */
export function withFocusSession(
  log: FocusLog,
  { date, start }: SessionStart,
  record: SessionShare,
  written: SessionShare | null,
) {
  if (record.minutes === 0) return log
  const entry: FocusLogEntry = log[date] ?? { totalMinutes: 0, sessions: 0 }
  const spans = entry.spans ?? []
  const own = written && spans.findLast(span => span.start === start && span.end <= start + written.minutes)
  const earlier = own ? { ...written, minutes: own.end - own.start } : null
  return {
    ...log,
    [date]: {
      ...entry,
      totalMinutes: entry.totalMinutes + record.minutes - (earlier?.minutes ?? 0),
      sessions: entry.sessions + (earlier ? 0 : 1),
      cyclesCompleted: (entry.cyclesCompleted ?? 0) + record.cycleCount - (earlier?.cycleCount ?? 0),
      tasksCompleted: (entry.tasksCompleted ?? 0) + record.taskCount - (earlier?.taskCount ?? 0),
      spans: [...spans.filter(span => span !== own), { start, end: start + record.minutes }].slice(-maxSpans),
    },
  }
}
