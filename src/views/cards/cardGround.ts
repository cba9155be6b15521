import type { CSSProperties } from 'react'
import { getTaskCalendarStyle } from '../../calendars'
import { blended, groundOfWhiteText } from '../../lib/contrast'
import { defaultTaskColor, taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'

const slate = '#64748b'
/** Of two colours that a colour-blind eye takes for one, one is deeper. */
const deeper = /blue|indigo|teal|yellow/

const readableGround = (hex: string, darkMode: boolean, depth = 1) =>
  groundOfWhiteText(hex, (darkMode ? 6 : 4.5) * depth)

/**
 * A task's colour as the ground of a card, under white text. A dozen cards side by side would shout in the plain colours, so
 * there is slate in them; the grey of calendars is quiet as it is, and a value of its own may have any form.
 */
export function quietGround(color = defaultTaskColor, darkMode: boolean): string {
  const hex = taskColorHex(color)
  if (/^#|gray/.test(color)) return readableGround(hex, darkMode)
  return readableGround(blended(hex, slate, 1 / 3), darkMode, deeper.test(color) ? 1.25 : 1)
}

/** What a card is painted with: its own colour, quieter in the dark, or the looks of its calendar. */
export function cardGround(task: Task, darkMode: boolean): CSSProperties {
  // The pale stripes of the light theme carry no white text.
  const { backgroundColor, ...look } = getTaskCalendarStyle(task, true) ?? {}
  const brought = backgroundColor ?? (task.color ? undefined : task.nativeCalendarColor)
  const ground = brought ? readableGround(brought, darkMode) : quietGround(task.color, darkMode)
  // The variable is for what lies over the card's text.
  return { '--card-ground': ground, backgroundColor: ground, ...look } as CSSProperties
}
