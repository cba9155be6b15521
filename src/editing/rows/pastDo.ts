import type { CSSProperties } from 'react'
import { groundOfWhiteText } from '../../lib/contrast'
import { taskColorHex } from '../../lib/taskColors'
import type { Task, TaskId } from '../../tasks'

// What was really done, as timelines and rows are told of it.

type Progress = 'started' | 'partial' | 'mostly' | 'completed'

/** The part of a Do that lies on a date. It stands among the day's tasks, but is none: no operation knows its id. */
export interface PastDo extends Task {
  id: string
  date: string
  startTime: string
  duration: number
  ruzaDo: true
  ruzaRecordId: string
  ruzaTaskId: TaskId | null
  ruzaProgress: Progress
  ruzaClippedStart: boolean
  ruzaClippedEnd: boolean
}

export const isPastDo = (item: object): item is PastDo => 'ruzaDo' in item

/** A Do on the date of the task to which it belongs. */
export interface DoSession {
  recordId: string
  startMinute: number
  endMinute: number
  progress: Progress
  clippedStart: boolean
  clippedEnd: boolean
}

export const minutesOfSessions = (sessions: DoSession[]) =>
  sessions.reduce((sum, { startMinute, endMinute }) => sum + endMinute - startMinute, 0)

/** For the class "do-stripes": dark enough for white text on the lightest of them. */
export const doGround = (color: string | undefined) =>
  ({ '--do-background': groundOfWhiteText(taskColorHex(color), 8.7) }) as CSSProperties
