import { minuteOfDay, timeToMinutes, toDateKey } from '../lib/civilDate'
import { sameEntries } from '../lib/sameEntries'
import type { Task, TaskId } from '../tasks'

// What the day has done to the plan: where a task was planned first, how often it was put off after its planned start
// had passed, and where to. `previous` are the copies from before the change.

interface PlanTrailEntry {
  /** Milliseconds since the epoch. */
  at: number
  date: string
  startTime: string
}

const trailLength = 6

const isTrailEntry = (entry: unknown): entry is PlanTrailEntry => {
  const { at, date, startTime } = (entry ?? {}) as Partial<PlanTrailEntry>
  return Number.isFinite(at) && Boolean(date && startTime)
}

const validTrail = (trail: unknown) => (Array.isArray(trail) ? trail.filter(isTrailEntry) : [])

/** The same list when `change` has changed nothing. */
function changeEach(tasks: Task[], previous: Task[], change: (task: Task, before: Task | undefined) => Task): Task[] {
  const before = new Map<TaskId, Task>(previous.map(task => [task.id, task]))
  const changed = tasks.map(task => (task._native ? task : change(task, before.get(task.id))))
  return changed.every((task, index) => task === tasks[index]) ? tasks : changed
}

function planOf({ date, startTime, duration }: Task): Task['originalPlan'] {
  if (!date || !startTime) return undefined
  return { date, startTime, ...(typeof duration === 'number' && { duration }) }
}

/** Notes the first plan of every task that has none yet. */
const recordOriginalPlan = (tasks: Task[], previous: Task[]): Task[] =>
  changeEach(tasks, previous, (task, before) => {
    if (task.originalPlan) return task
    const originalPlan = before?.originalPlan ?? (before && planOf(before) ? undefined : planOf(task))
    return originalPlan ? { ...task, originalPlan } : task
  })

/** Whether the plan has changed after its start had passed. */
function planMovedAfterStart(previous: Task | undefined, current: Task, now: Date): boolean {
  if (!previous?.date || !previous.startTime) return false
  if (previous.date === current.date && previous.startTime === current.startTime) return false
  const today = toDateKey(now)
  if (previous.date !== today) return previous.date < today
  // A whole day has time until its end.
  return !previous.isAllDay && timeToMinutes(previous.startTime) <= minuteOfDay(now)
}

const countDeferrals = (tasks: Task[], previous: Task[], now: Date): Task[] =>
  changeEach(tasks, previous, (task, before) =>
    planMovedAfterStart(before, task, now) ? { ...task, deferrals: (task.deferrals ?? 0) + 1 } : task,
  )

const appendPlanTrail = (tasks: Task[], previous: Task[], now: Date): Task[] =>
  changeEach(tasks, previous, (task, before) => {
    if (!planMovedAfterStart(before, task, now)) return task
    const move = { at: now.getTime(), date: task.date, startTime: task.startTime }
    return { ...task, planTrail: [...validTrail(task.planTrail), move].slice(-trailLength) }
  })

/** Notes down all three in changed tasks, given their earlier copies. */
export const notePlanHistory = (changed: Task[], previous: Task[], now: Date): Task[] =>
  appendPlanTrail(countDeferrals(recordOriginalPlan(changed, previous), previous, now), previous, now)

/** Where a task was put off to before its present plan, the oldest first. */
export function earlierPlans({ planTrail, date, startTime }: Task): PlanTrailEntry[] {
  const trail = validTrail(planTrail)
  const last = trail.at(-1)
  return last?.date === date && last?.startTime === startTime ? trail.slice(0, -1) : trail
}

/** How often it was put off beyond what its trail tells. */
export const unrecordedDeferrals = ({ deferrals, planTrail }: Task) =>
  Math.max(0, countOf(deferrals) - validTrail(planTrail).length)

const countOf = (deferrals: unknown) => Number(deferrals) || 0

/** Of two copies of a task: the larger count; undefined for 0. */
export const mergeDeferrals = (a: unknown, b: unknown): number | undefined =>
  Math.max(countOf(a), countOf(b)) || undefined

const keyOf = ({ at, date, startTime }: PlanTrailEntry) => `${at}|${date}|${startTime}`

/** Of two copies of a task: the moves that either knows; undefined for none. */
export function mergePlanTrail(a: unknown, b: unknown): PlanTrailEntry[] | undefined {
  const entries = new Map<string, PlanTrailEntry>()
  for (const entry of [...validTrail(a), ...validTrail(b)]) {
    const key = keyOf(entry)
    if (!entries.has(key)) entries.set(key, entry)
  }
  const merged = [...entries.values()].sort((one, other) => one.at - other.at).slice(-trailLength)
  return merged.length > 0 ? merged : undefined
}

export const samePlanTrail = (a: unknown, b: unknown) => sameEntries(validTrail(a).map(keyOf), validTrail(b).map(keyOf))
