import type { CSSProperties } from 'react'
import { getTaskCalendarStyle } from '../../integrations'
import { taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'

/** What a card is painted with: its own colour, or the looks of its calendar. */
export const cardGround = (task: Task, darkMode: boolean): CSSProperties => ({
  backgroundColor: taskColorHex(task.color, task.color ? null : task.nativeCalendarColor),
  ...getTaskCalendarStyle(task, darkMode),
})
