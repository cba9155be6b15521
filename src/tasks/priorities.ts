import type { ParseKeys } from 'i18next'

interface PriorityRow {
  value: number
  label: ParseKeys
  color: string
}

/** Each stands at the place of its value. */
export const priorities = [
  { value: 0, label: 'task.noPriority', color: '' },
  { value: 1, label: 'task.lowPriority', color: '' },
  { value: 2, label: 'task.mediumPriority', color: 'text-gold' },
  { value: 3, label: 'task.highPriority', color: 'text-red' },
] as const satisfies PriorityRow[]

export type TaskPriority = (typeof priorities)[number]['value']

export const mostUrgent = priorities.reduce((most, other) => (other.value > most.value ? other : most))

/** What goes beyond all of them, as "!!!!" does, is the most urgent. */
export const priorityAt = (value: number) => priorities[value] ?? mostUrgent

/** After the most urgent comes none. */
export const nextPriority = (value: number): TaskPriority => priorities[value + 1]?.value ?? 0
