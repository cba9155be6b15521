import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import { sessionItem } from '../../routines'
import type { ListItem } from './listItems'

/** The colour of an item's mark, its card and the line between them. */
export function accentOf(item: ListItem): string {
  switch (item._kind) {
    case 'routine':
      return 'var(--color-teal-500)'
    case 'hz-session':
      return sessionItem(item.session).colorHex
    case 'frame':
      return item.frame.color
    default:
      return taskColorHex(item.task.color, item.task.color ? null : item.task.nativeCalendarColor)
  }
}

export function nameOf(item: ListItem): string {
  switch (item._kind) {
    case 'routine':
      return item.routine.name
    case 'hz-session':
      return sessionItem(item.session).title
    case 'frame':
      return item.frame.label
    default:
      return plainTitle(item.task.title)
  }
}

/** The colour as a line around something and as its ground. */
export const tinted = (accent: string) => ({
  borderColor: `color-mix(in srgb, ${accent} 27%, transparent)`,
  backgroundColor: `color-mix(in srgb, ${accent} 19%, var(--color-surface))`,
})
