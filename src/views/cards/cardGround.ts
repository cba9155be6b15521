import type { CSSProperties } from 'react'
import { getTaskCalendarStyle } from '../../calendars'
import { groundOfWhiteText } from '../../lib/contrast'
import { taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'

/** What a card is painted with, under white text: its own colour, quieter in the dark, or the looks of its calendar. */
export function cardGround(task: Task, darkMode: boolean): CSSProperties {
  // The pale stripes of the light theme carry no white text.
  const { backgroundColor = taskColorHex(task.color, task.color ? null : task.nativeCalendarColor), ...look } =
    getTaskCalendarStyle(task, true) ?? {}
  const ground = groundOfWhiteText(backgroundColor, darkMode ? 6 : 4.5)
  // The variable is for what lies over the card's text.
  return { '--card-ground': ground, backgroundColor: ground, ...look } as CSSProperties
}
