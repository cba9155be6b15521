import type { PlannedMoment, Task } from '../../tasks'

export interface PlanChange {
  /** The first plan. */
  plan: PlannedMoment
  /** What is different now. */
  changed: { date: boolean; startTime: boolean; duration: boolean }
}

/** How a task's plan differs from the first one; null when it doesn't. */
export function planChange({ originalPlan: plan, date, startTime, duration }: Task): PlanChange | null {
  if (!plan) return null
  const changed = {
    date: plan.date !== date,
    startTime: plan.startTime !== startTime,
    duration: plan.duration !== undefined && plan.duration !== duration,
  }
  return changed.date || changed.startTime || changed.duration ? { plan, changed } : null
}
