import { priorities, type TaskPriority } from '../../tasks'

const names: Record<Exclude<TaskPriority, 0>, string> = { 1: '低', 2: '中', 3: '高' }

/** Of plans, and of tasks that have any. */
export const priorityChoices = priorities
  .filter(row => row.value !== 0)
  .map(({ value, color }) => ({ value, color, label: names[value] }))
