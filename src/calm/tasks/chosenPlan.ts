import type { PassingFields } from '../../core'
import type { Task } from '../../tasks'
import { calmTaskValues } from './taskChanges'

/** What X and Escape say no to. */
export const planFields = ['date', 'startTime', 'duration', 'deadline'] as const

/**
 * Another day or hour that was chosen for a task holds only while the task stands where it stood then, and the day of a
 * new one until it is over.
 */
export function chosenPlan(task: Partial<Task>, today: string): PassingFields {
  if (!task.id) {
    // A day that was over when it was chosen was meant.
    return {
      standing: today,
      outdated: ({ date = '' }: { date?: string }, then) => (then <= date && date < today ? ['date'] : []),
      beginsWith: 'title',
    }
  }
  const values = calmTaskValues(task)
  const standing = JSON.stringify(planFields.map(name => values[name]))
  return { standing, outdated: (_, then) => (then === standing ? [] : planFields) }
}
