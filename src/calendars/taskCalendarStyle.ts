import type { CSSProperties } from 'react'
import type { Task } from '../tasks'

/** How calendar items look on the timelines, where the class of a colour does not say it. */
export function getTaskCalendarStyle(item: Task, darkMode: boolean): CSSProperties | undefined {
  if (!item.isTaskCalendar)
    return item._native && !item.color ? { backgroundColor: item.nativeCalendarColor } : undefined
  if (item.completed) return { backgroundColor: darkMode ? '#4b5563' : '#6b7280', opacity: 0.5 }
  const [first, second] = darkMode ? ['#4b5563', '#6b7280'] : ['#6b7280', '#9ca3af']
  return {
    backgroundImage: `repeating-linear-gradient(-45deg, ${first} 0 8px, ${second} 8px 16px)`,
  }
}
